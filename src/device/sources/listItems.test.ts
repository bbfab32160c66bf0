import { truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { newStreamItem } from '../../core/catalogue'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import { itemBatches, itemsOfFile } from './listItems'

const itemOf = (record: unknown) =>
  record ? newStreamItem({ name: (record as { name: string }).name, url: '', categoryName: '' }) : null

async function names(text: string, { pieceSize = 1 << 16, size = 4 } = {}) {
  const bytes = Buffer.from(text)
  async function* body() {
    for (let at = 0; at < bytes.length; at += pieceSize) yield bytes.subarray(at, at + pieceSize)
  }
  const batches: string[][] = []
  for await (const items of itemBatches(body(), itemOf, size)) batches.push(items.map(item => item.name))
  return batches
}

test('batches are full but for the last', async () => {
  const list = JSON.stringify(Array.from({ length: 9 }, (_, i) => ({ name: String(i) })))
  expect(await names(list)).toEqual([['0', '1', '2', '3'], ['4', '5', '6', '7'], ['8']])
  expect(await names('[]')).toEqual([])
})

test('objects end where they end, wherever the pieces do', async () => {
  const tricky = ['a}', 'b"{', 'c\\', 'ñ{"', '\\"}']
  const list = JSON.stringify(
    tricky.map(name => ({ name, info: { deep: [{}] } })),
    null,
    1,
  )
  for (const pieceSize of [1, 2, 7, 1000]) expect(await names(list, { pieceSize, size: 9 })).toEqual([tricky])
})

test('a broken object costs no other', async () => {
  expect(await names('[{"name":"a"},{"name":},{"name":"b"}]')).toEqual([['a', 'b']])
})

test('a list that breaks off fails after its last whole object', async () => {
  for (const text of ['[{"name":"a"},{"na', '[{"name":"a"},', '', '{"error":"busy"}']) {
    await expect(names(text)).rejects.toThrow('broke off')
  }
})

test.each([
  ['a list', '\ufeff [{"name":"a"},{"name":"b"}]\n', 2],
  ['an empty list', '[]', 0],
  ['a list that broke off', '[{"name":"a"},{"name":', 0],
  ['an object', '{"name":"a"}', 0],
  ['a web page', '<html>{"name":"a"}</html>', 0],
])('a file with %s', async (_content, text, count) => {
  const file = join(temporaryFolder(), 'answer.json')
  writeFileSync(file, text)
  expect(await itemsOfFile(file, itemOf)).toHaveLength(count)
})

test('an answer of 151 MiB is too large', async () => {
  const file = join(temporaryFolder(), 'answer.json')
  writeFileSync(file, '[{"name":"a"}]')
  truncateSync(file, 151 * 2 ** 20)
  expect(await itemsOfFile(file, itemOf)).toEqual([])
})

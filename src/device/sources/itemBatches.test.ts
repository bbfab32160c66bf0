import { expect, test } from 'vitest'
import { newStreamItem } from '../../core/catalog'
import { itemBatches } from './itemBatches'

const itemOf = (record: unknown) =>
  newStreamItem({ name: (record as { name: string }).name, url: '', categoryName: '' })

const answer = (body: AsyncIterable<Uint8Array>, type = '') => ({ body, headers: { 'content-type': type } })

async function names(
  text: string,
  { pieceSize = 1 << 16, size = 4, encoding = 'utf8' as BufferEncoding, type = '' } = {},
) {
  const bytes = Buffer.from(text, encoding)
  async function* body() {
    for (let at = 0; at < bytes.length; at += pieceSize) yield bytes.subarray(at, at + pieceSize)
  }
  const batches: string[][] = []
  for await (const items of itemBatches(answer(body(), type), itemOf, size))
    batches.push(items.map(item => item.name))
  return batches
}

test('all batches except the last are full', async () => {
  const list = JSON.stringify(Array.from({ length: 9 }, (_, i) => ({ name: String(i) })))
  expect(await names(list)).toEqual([['0', '1', '2', '3'], ['4', '5', '6', '7'], ['8']])
  expect(await names('\ufeff [ ]\n')).toEqual([])
})

test('reads objects correctly, wherever the pieces end', async () => {
  const tricky = ['a}', 'b"{', 'c\\', 'ñ{"', '\\"}']
  const list = JSON.stringify(
    tricky.map(name => ({ name, info: { deep: [{}] } })),
    null,
    1,
  )
  for (const pieceSize of [1, 2, 7, 1000]) expect(await names(list, { pieceSize, size: 9 })).toEqual([tricky])
})

test.each<[string, BufferEncoding, string]>([
  ['of UTF-8', 'utf8', ''],
  ['of UTF-8 declared as something else', 'utf8', 'text/html; charset=ISO-8859-1'],
  ['of one byte', 'latin1', 'application/json; charset=utf-8'],
  ['of one byte, declared as such', 'latin1', 'text/html; charset=iso-8859-1'],
])('letters %s', async (_letters, encoding, type) => {
  expect(await names('[{"name":"Televisión España"}]', { encoding, type, pieceSize: 5 })).toEqual([
    ['Televisión España'],
  ])
})

test('a list may arrive as an object whose fields are numbers', async () => {
  expect(await names('{"0":{"name":"a"},"12":{"name":"b","info":{"x":1}}}', { pieceSize: 3 })).toEqual([
    ['a', 'b'],
  ])
  expect(await names('{}')).toEqual([])
})

test.each([
  '[{"name":"a"},{"name":},{"name":"b"}]',
  '[{"name":"a"},"{"name":"b"}]',
  '[{"name":"a"},null,"text",{"name":"b"}]',
  '[{"name":"a"},"num":1},{"name":"b"}]',
  '{"0":{"name":"a"},"1":null,"2":{"name":"b"}}',
])('anything that isn’t an object leaves the others intact: %s', async list =>
  expect(await names(list)).toEqual([['a', 'b']]),
)

/** Every way in which one extra or missing quotation mark can spoil a list. */
function spoilt(list: string) {
  const at = Array.from(list, (_, i) => i)
  const tooMany = [...at, list.length].map(i => `${list.slice(0, i)}"${list.slice(i)}`)
  const tooFew = at.filter(i => list[i] === '"').map(i => list.slice(0, i) + list.slice(i + 1))
  return [...tooMany, ...tooFew]
}

test('a wrong quotation mark costs at most one object, wherever it is and wherever the pieces end', async () => {
  const titles = ['a}', '{b', 'c]},', '"d"', ': e']
  const objects = titles.map((name, id) => ({ name, id, info: { list: [{}, {}], plot: '' }, last: 'x' }))
  const lists = [objects, { ...objects }].flatMap(list => [
    JSON.stringify(list),
    JSON.stringify(list, null, 1),
  ])
  for (const list of lists) {
    for (const text of spoilt(list)) {
      const [found = []] = await names(text, { size: 9 })
      const lost = titles.filter(name => !found.includes(name))
      expect(lost.length, text).toBeLessThanOrEqual(1)
      expect((await names(text, { pieceSize: 3, size: 9 }))[0] ?? [], text).toEqual(found)
    }
  }
})

test('a list that breaks off fails after its last complete object', async () => {
  for (const text of [
    '[{"name":"a"},{"na',
    '[{"name":"a"},',
    '',
    '{"error":"busy"}',
    '{"user_info":{"name":"a"}}',
    '<p>[]</p>',
  ]) {
    await expect(names(text)).rejects.toThrow('incomplete')
  }
})

test.each(['{"name":"', 'no list'])('gives up on anything that never ends: %s', async beginning => {
  async function* endless() {
    yield Buffer.from(`[{"name":"a"},${beginning}`)
    for (;;) yield Buffer.alloc(2 ** 20, 'x')
  }
  await expect(itemBatches(answer(endless()), itemOf, 1).next()).resolves.toMatchObject({ done: false })
  const read = async () => {
    for await (const _ of itemBatches(answer(endless()), itemOf, 1));
  }
  await expect(read()).rejects.toThrow('not a list')
})

import { open, readFile, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { type StreamType, streamTypes } from '../../core/catalogue'
import type { Connection } from './connection'
import { currentEdition, numbersOf } from './editions'
import { log } from './log'

/** The films and series of each provider, by id and name, in a file beside the store. */
export interface TitleIndexEntry {
  id: number
  name: string
  type: StreamType
}

/** What is read or written in one turn of some milliseconds. */
const entriesPerTurn = 1000
const textPerTurn = 100_000

const fileOf = (folder: string, providerId: number) => join(folder, `title_index_${providerId}.json`)

export async function* titlesInStore(
  connection: Connection,
  providerId: number,
): AsyncGenerator<TitleIndexEntry[]> {
  const sql = `SELECT id, name FROM StreamItem WHERE id BETWEEN ? AND ? ORDER BY id LIMIT ${entriesPerTurn}`
  for (const type of ['movie', 'series'] as const) {
    const edition = currentEdition(connection, providerId, type)
    if (edition === undefined) continue
    const [first, last] = numbersOf(edition)
    for (let id = first; ; ) {
      const titles = connection.all<{ id: number; name: string }>(sql, id, last)
      if (!titles.length) break
      yield titles.map(({ id, name }) => ({ id, name, type }))
      id = titles.at(-1)!.id + 1
      await new Promise(setImmediate)
    }
  }
}

/** Never fails: without this file the titles are read from the store. */
export async function writeTitleIndex(
  folder: string,
  providerId: number,
  titles: AsyncIterable<TitleIndexEntry[]>,
) {
  const path = fileOf(folder, providerId)
  try {
    const file = await open(`${path}.tmp`, 'w', 0o600)
    try {
      let separator = '['
      for await (const entries of titles) {
        if (!entries.length) continue
        const texts = entries.map(({ id, name, type }) =>
          JSON.stringify({ id, n: name, t: streamTypes.indexOf(type) }),
        )
        await file.write(separator + texts.join(','))
        separator = ','
      }
      await file.write(separator === '[' ? '[]' : ']')
    } finally {
      await file.close()
    }
    await rename(`${path}.tmp`, path)
  } catch (error) {
    log(`⚠️ persistTitleIndex failed: ${error}`)
  }
}

/** Nothing when there is no file, or one that isn't whole. */
export async function readTitleIndex(folder: string, providerId: number): Promise<TitleIndexEntry[]> {
  try {
    const text = await readFile(fileOf(folder, providerId), 'utf8')
    const entries: TitleIndexEntry[] = []
    for (const part of partsOfArray(text)) {
      for (const entry of part) entries.push(toEntry(entry))
      await new Promise(setImmediate)
    }
    return entries
  } catch (error) {
    if ((error as { code?: string }).code !== 'ENOENT') log(`⚠️ restoreTitleIndex failed: ${error}`)
    return []
  }
}

export async function removeTitleIndex(folder: string, providerId: number) {
  const path = fileOf(folder, providerId)
  await Promise.all([path, `${path}.tmp`].map(file => rm(file, { force: true })))
}

/** Decodes a large array of objects piece by piece. Inside a text the quote of the border would be escaped. */
function* partsOfArray(text: string): Generator<unknown[]> {
  const border = '},{"id":'
  for (let start = 0; start < text.length; ) {
    const found = text.indexOf(border, start + textPerTurn)
    const end = found < 0 ? text.length : found + 1
    yield JSON.parse((start ? '[' : '') + text.slice(start, end) + (found < 0 ? '' : ']'))
    start = end + 1
  }
}

function toEntry(value: unknown): TitleIndexEntry {
  const { id, n: name, t } = value as { id: unknown; n: unknown; t: unknown }
  if (!Number.isInteger(id) || typeof name !== 'string') throw new Error('An entry without id or name')
  return { id: id as number, name, type: streamTypes[t as number] ?? 'unknown' }
}

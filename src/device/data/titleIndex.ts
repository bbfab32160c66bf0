import { open, readFile, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { type StreamType, streamTypes } from '../../core/catalog'
import type { Connection } from './connection'
import { currentEdition, numbersOf } from './editions'
import { log } from './log'
import { countStreamsByType, getStreamById } from './streams'

/** The films and series of each provider, by id and name, in a file beside the store. */
export interface TitleIndexEntry {
  id: number
  name: string
  type: StreamType
}

const entriesPerTurn = 1000

const fileOf = (folder: string, providerId: number) => join(folder, `title_index_${providerId}.json`)

/** The file saves reading the store, as long as it tells what the store holds. TV devices have none. */
export async function* currentTitles(
  connection: Connection,
  folder: string,
  providerId: number,
): AsyncGenerator<TitleIndexEntry[]> {
  const filed = connection.isTvDevice ? [] : await readTitleIndex(folder, providerId)
  const { movie, series } = countStreamsByType(connection, providerId)
  // Films come first and series last, and every import numbers its items anew.
  const ends = [filed[0], filed.at(-1)].map(entry => entry && getStreamById(connection, entry.id))
  const isCurrent = filed.length === movie + series && ends.every(item => item?.providerId === providerId)
  if (isCurrent) yield filed
  else yield* titlesInStore(connection, providerId)
}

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
async function readTitleIndex(folder: string, providerId: number): Promise<TitleIndexEntry[]> {
  try {
    const stored: unknown[] = JSON.parse(await readFile(fileOf(folder, providerId), 'utf8'))
    return stored.map(toEntry)
  } catch (error) {
    if ((error as { code?: string }).code !== 'ENOENT') log(`⚠️ restoreTitleIndex failed: ${error}`)
    return []
  }
}

export async function removeTitleIndex(folder: string, providerId: number) {
  const path = fileOf(folder, providerId)
  await Promise.all([path, `${path}.tmp`].map(file => rm(file, { force: true })))
}

function toEntry(value: unknown): TitleIndexEntry {
  const { id, n: name, t } = value as { id: unknown; n: unknown; t: unknown }
  if (!Number.isInteger(id) || typeof name !== 'string') throw new Error('An entry without id or name')
  return { id: id as number, name, type: streamTypes[t as number] ?? 'unknown' }
}

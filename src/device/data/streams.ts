import {
  additionalInfo,
  type StreamExtras,
  type StreamItem,
  type StreamType,
  setAdditionalInfo,
} from '../../core/catalogue'
import { isAdultByFlagAndText } from '../../core/titles/adult'
import type { StreamCounts, StreamsPageRequest, TermSearch } from './api'
import type { Connection } from './connection'
import {
  addressHash,
  groupKey,
  nameKey,
  shownStreams,
  streamColumns,
  toStreamItem,
  typeNumber,
} from './streamRows'

const scanPage = 2000
const samplePerType = 50
const termQueryLimit = 300
const defaultSearchLimit = 80

function streams(connection: Connection, condition: string, ...values: unknown[]): StreamItem[] {
  const sql = `SELECT ${streamColumns} FROM ${shownStreams} WHERE ${condition}`
  return connection.all<Parameters<typeof toStreamItem>[0]>(sql, ...values).map(toStreamItem)
}

/** Undefined when nothing of this kind was ever imported. */
export function currentEdition(
  connection: Connection,
  providerId: number,
  type: StreamType,
): number | undefined {
  return connection.get<{ id: number }>(
    `SELECT id FROM Edition WHERE providerId = ? AND type = ? AND state = 'current'`,
    providerId,
    typeNumber(type),
  )?.id
}

export function currentEditions(connection: Connection, providerId: number): number[] {
  return connection
    .all<{ id: number }>(
      `SELECT id FROM Edition WHERE providerId = ? AND state = 'current' ORDER BY type`,
      providerId,
    )
    .map(edition => edition.id)
}

export function getStreamById(connection: Connection, id: number): StreamItem | null {
  return streams(connection, 'StreamItem.id = ?', id)[0] ?? null
}

export function getStreamsByIds(connection: Connection, ids: number[]): StreamItem[] {
  if (!ids.length) return []
  const found = streams(
    connection,
    'StreamItem.id IN (SELECT value FROM json_each(?))',
    JSON.stringify([...new Set(ids)]),
  )
  const byId = new Map(found.map(item => [item.id, item]))
  return ids.map(id => byId.get(id)).filter(item => item !== undefined)
}

export function getStreamsInKeySet(
  connection: Connection,
  providerId: number,
  addresses: string[],
): StreamItem[] {
  const wanted = new Set(addresses.map(address => address.trim()).filter(Boolean))
  if (!wanted.size) return []
  const hashes = JSON.stringify([...wanted].map(addressHash))
  const candidates = currentEditions(connection, providerId).flatMap(edition =>
    connection
      .all<{ id: number }>(
        `SELECT id FROM StreamItem INDEXED BY browseStreams
         WHERE editionId = ? AND addressHash IN (SELECT value FROM json_each(?))`,
        edition,
        hashes,
      )
      .map(row => row.id),
  )
  return getStreamsByIds(
    connection,
    candidates.sort((a, b) => a - b),
  ).filter(item => wanted.has(item.url.trim()))
}

export function countStreamsByType(connection: Connection, providerId: number): StreamCounts {
  const count = (type: StreamType) => {
    const edition = currentEdition(connection, providerId, type)
    if (edition === undefined) return 0
    const sql = 'SELECT count(*) AS count FROM StreamItem INDEXED BY browseStreams WHERE editionId = ?'
    return connection.get<{ count: number }>(sql, edition)!.count
  }
  return { live: count('live'), movie: count('movie'), series: count('series') }
}

export function getHomeSampleStreams(connection: Connection, providerId: number): StreamItem[] {
  return (['live', 'movie', 'series'] as const).flatMap(type =>
    streams(
      connection,
      `StreamItem.id IN (SELECT id FROM StreamItem WHERE editionId = ? ORDER BY id LIMIT ${samplePerType})
       ORDER BY StreamItem.id`,
      currentEdition(connection, providerId, type) ?? null,
    ),
  )
}

export function getFavoriteStreams(
  connection: Connection,
  providerId: number,
  type: StreamType,
): StreamItem[] {
  return streams(
    connection,
    'editionId = ? AND isFavorite = 1 ORDER BY StreamItem.id',
    currentEdition(connection, providerId, type) ?? null,
  )
}

export function findStreamsPage(connection: Connection, page: StreamsPageRequest): StreamItem[] {
  const edition = currentEdition(connection, page.providerId, page.type)
  if (edition === undefined) return []
  const group = groupKey(page.group ?? '')
  const lastId = page.after?.id ?? 0
  if (group) {
    return streams(
      connection,
      'editionId = ? AND categoryKey = ? AND StreamItem.id > ? ORDER BY StreamItem.id LIMIT ?',
      edition,
      group,
      lastId,
      page.limit,
    )
  }
  return streams(
    connection,
    'editionId = ? AND (categoryKey, StreamItem.id) > (?, ?) ORDER BY categoryKey, StreamItem.id LIMIT ?',
    edition,
    groupKey(page.after?.categoryName ?? ''),
    lastId,
    page.limit,
  )
}

export function findStreamsOfType(
  connection: Connection,
  type: StreamType,
  limit: number,
  afterId = 0,
): StreamItem[] {
  return streams(
    connection,
    'StreamItem.id > ? AND +Edition.type = ? ORDER BY StreamItem.id LIMIT ?',
    afterId,
    typeNumber(type),
    limit,
  )
}

export function queryItemsByTerms(connection: Connection, terms: string[], type: StreamType): StreamItem[] {
  const editions = connection
    .all<{ id: number }>(`SELECT id FROM Edition WHERE type = ? AND state = 'current'`, typeNumber(type))
    .map(edition => edition.id)
  return searchNames(connection, editions, terms, termQueryLimit)
}

export function searchStreamsByTerms(connection: Connection, search: TermSearch): StreamItem[] {
  const edition = currentEdition(connection, search.providerId, search.type)
  if (edition === undefined) return []
  return searchNames(connection, [edition], search.terms, search.limit ?? defaultSearchLimit)
}

/** The hits of the first term, then the further ones of the next, until there are enough. */
function searchNames(
  connection: Connection,
  editions: number[],
  terms: string[],
  limit: number,
): StreamItem[] {
  const found = new Set<number>()
  for (const term of terms) {
    if (term.length < 2) continue
    const hits = connection.all<{ id: number }>(
      `SELECT id FROM StreamItem INDEXED BY browseStreams
       WHERE editionId IN (SELECT value FROM json_each(?)) AND instr(nameKey, ?) > 0 ORDER BY id LIMIT ?`,
      JSON.stringify(editions),
      nameKey(term),
      limit,
    )
    for (const { id } of hits) if (found.size < limit) found.add(id)
    if (found.size >= limit) break
  }
  return getStreamsByIds(connection, [...found])
}

export async function setStreamFavorite(connection: Connection, id: number, isFavorite: boolean) {
  await connection.writeTxn(() =>
    connection.run('UPDATE StreamItem SET isFavorite = ? WHERE id = ?', isFavorite ? 1 : 0, id),
  )
}

export async function markFavoriteStreams(connection: Connection, providerId: number, addresses: string[]) {
  const unmarked = getStreamsInKeySet(connection, providerId, addresses).filter(item => !item.isFavorite)
  if (!unmarked.length) return
  await connection.writeTxn(() => {
    for (const { id } of unmarked) connection.run('UPDATE StreamItem SET isFavorite = 1 WHERE id = ?', id)
  })
}

export async function mergeStreamExtras(connection: Connection, id: number, extras: StreamExtras) {
  if (!Object.keys(extras).length) return
  await connection.writeTxn(() => {
    const item = getStreamById(connection, id)
    if (!item) return
    setAdditionalInfo(item, { ...additionalInfo(item), ...extras })
    connection.run('UPDATE StreamItem SET additionalInfoJson = ? WHERE id = ?', item.additionalInfoJson, id)
  })
}

/** Answers how many marks changed. */
export async function reclassifyAdultFlags(connection: Connection, providerId: number): Promise<number> {
  let changed = 0
  for (const edition of currentEditions(connection, providerId)) {
    let page = pageOfEdition(connection, edition)
    while (page.length) {
      const wrong = page.filter(item => item.isAdultContent !== isAdult(item))
      if (wrong.length) {
        await connection.writeTxn(() => {
          for (const { id, isAdultContent } of wrong) {
            connection.run(
              'UPDATE StreamItem SET isAdultContent = ? WHERE id = ?',
              isAdultContent ? 0 : 1,
              id,
            )
          }
        })
        changed += wrong.length
      }
      await new Promise(setImmediate)
      page = pageOfEdition(connection, edition, page.at(-1))
    }
  }
  return changed
}

function pageOfEdition(connection: Connection, edition: number, after?: StreamItem) {
  return streams(
    connection,
    `editionId = ? AND (categoryKey, StreamItem.id) > (?, ?) ORDER BY categoryKey, StreamItem.id LIMIT ${scanPage}`,
    edition,
    groupKey(after?.categoryName ?? ''),
    after?.id ?? 0,
  )
}

function isAdult(item: StreamItem): boolean {
  const extras = additionalInfo(item)
  const description = extras?.description ?? extras?.plot ?? extras?.overview ?? extras?.desc
  return isAdultByFlagAndText(item.isAdultContent, { ...item, description })
}

/*
 * Reads items of the stored lists and updates their extras and adult flags. A list is stored as an
 * edition for each kind, and an edition owns a range of numbers that serves for its item ids and
 * its group ids alike. Most queries therefore look up the current edition first and then select by
 * that range. Ids rise in list order but are only valid until the list is replaced; addresses are
 * what finds an item again afterwards.
 */
import {
  additionalInfo,
  type StreamExtras,
  type StreamItem,
  type StreamType,
  setAdditionalInfo,
} from '../../core/catalog'
import { isAdultByFlagAndText } from '../../core/titles/adult'
import type { StreamCounts, StreamsPageRequest } from './api'
import type { Connection } from './connection'
import { currentEdition, currentEditions, currentEditionsOfType, numbersOf } from './editions'
import { addressHash, groupKey, type StreamRow, selectStreams, toStreamItem } from './streamRows'

/**
 * Items read between two pauses of the adult scan; a larger page blocks the thread for longer.
 */
const scanPage = 2000
const samplePerType = 50

/**
 * The condition becomes part of the SQL text and comes last, so it may end with ORDER BY and
 * LIMIT. Pass data through `values` only.
 */
function streams(connection: Connection, condition: string, ...values: unknown[]): StreamItem[] {
  return connection.all<StreamRow>(`${selectStreams} WHERE ${condition}`, ...values).map(toStreamItem)
}

/** Items of one edition in the order of the list. */
function streamsOfEdition(connection: Connection, edition: number | undefined, limit: number, afterId = 0) {
  // The provider has no current list of this kind.
  if (edition === undefined) return []
  const [first, last] = numbersOf(edition)
  const condition = 'StreamItem.id BETWEEN ? AND ? ORDER BY StreamItem.id LIMIT ?'
  // With a first number of 1000, an `afterId` of 0 starts at 1000 and an `afterId` of 2999 starts
  // at 3000.
  return streams(connection, condition, Math.max(first, afterId + 1), last, limit)
}

export function getStreamById(connection: Connection, id: number): StreamItem | null {
  return streams(connection, 'StreamItem.id = ?', id)[0] ?? null
}

/**
 * Keeps the order of the ids, repeats an item whose id is repeated, and skips ids that aren't
 * found.
 */
export function getStreamsByIds(connection: Connection, ids: number[]): StreamItem[] {
  if (!ids.length) return []
  // One JSON parameter holds all ids, so the statement stays the same for any number of them.
  // SQLite promises no order for the rows, hence the map below.
  const found = streams(connection, 'StreamItem.id IN (SELECT value FROM json_each(?))', JSON.stringify(ids))
  const byId = new Map(found.map(item => [item.id, item]))
  return ids.map(id => byId.get(id)).filter(item => item !== undefined)
}

/**
 * Searches the current editions of the provider. The result is in stored order, not in that of the
 * addresses.
 */
export function getStreamsInKeySet(
  connection: Connection,
  providerId: number,
  addresses: string[],
): StreamItem[] {
  return streamsWithAddresses(connection, currentEditions(connection, providerId), addresses)
}

export function streamsWithAddresses(
  connection: Connection,
  editions: number[],
  addresses: string[],
): StreamItem[] {
  // Blank addresses are dropped, so that they can't match items without an address.
  const wanted = new Set(addresses.map(address => address.trim()).filter(Boolean))
  if (!wanted.size) return []
  const hashes = JSON.stringify([...wanted].map(addressHash))
  // INDEXED BY makes the statement fail if this index is missing or unusable, instead of silently
  // scanning the table.
  const sql = `SELECT id FROM StreamItem INDEXED BY searchStreams
    WHERE id BETWEEN ? AND ? AND addressHash IN (SELECT value FROM json_each(?)) ORDER BY id`
  const candidates = editions.flatMap(edition =>
    connection.all<{ id: number }>(sql, ...numbersOf(edition), hashes).map(row => row.id),
  )
  // Different addresses can have the same hash, so the full text decides.
  return getStreamsByIds(connection, candidates).filter(item => wanted.has(item.url.trim()))
}

export function countStreamsByType(connection: Connection, providerId: number): StreamCounts {
  const sql =
    'SELECT count(*) AS count FROM StreamItem INDEXED BY streamsOfGroup WHERE groupId BETWEEN ? AND ?'
  // Counts by group number, which lies in the same range as the item ids, so the index of groups
  // is enough. A count query returns a row even for an empty range.
  const count = (type: StreamType) => {
    const edition = currentEdition(connection, providerId, type)
    return edition === undefined ? 0 : connection.get<{ count: number }>(sql, ...numbersOf(edition))!.count
  }
  return { live: count('live'), movie: count('movie'), series: count('series') }
}

export function getHomeSampleStreams(connection: Connection, providerId: number): StreamItem[] {
  return (['live', 'movie', 'series'] as const).flatMap(type =>
    streamsOfEdition(connection, currentEdition(connection, providerId, type), samplePerType),
  )
}

/**
 * Pages continue after an item instead of at an offset, so items added or removed before it don't
 * shift the next page.
 */
export function findStreamsPage(connection: Connection, page: StreamsPageRequest): StreamItem[] {
  const edition = currentEdition(connection, page.providerId, page.type)
  if (edition === undefined) return []
  const groupId = (name: string) =>
    connection.get<{ id: number }>(
      'SELECT id FROM StreamGroup WHERE id BETWEEN ? AND ? AND key = ?',
      ...numbersOf(edition),
      groupKey(name),
    )?.id
  const after = page.after && sameItemIn(connection, edition, page.after)
  // An empty page ends the paging; going on without the item would repeat the list from its start.
  if (page.after && !after) return []
  const lastId = after?.id ?? 0
  if (page.group?.trim()) {
    const condition = 'groupId = ? AND StreamItem.id > ? ORDER BY StreamItem.id LIMIT ?'
    // An unknown group becomes NULL, which equals nothing in SQL, so the page is empty.
    return streams(connection, condition, groupId(page.group) ?? null, lastId, page.limit)
  }
  const [firstGroup, lastGroup] = numbersOf(edition)
  // The group is looked up by name, because its number may come from a replaced list. Without an
  // item to continue after, the page starts at the first group.
  const group = (after && groupId(after.categoryName)) ?? firstGroup
  // Pairs compare by group first, then by id: after (5, 40) come (5, 41) and any item of group 6,
  // but not (5, 40) itself.
  const condition = `groupId BETWEEN ? AND ? AND (groupId, StreamItem.id) > (?, ?)
    ORDER BY groupId, StreamItem.id LIMIT ?`
  return streams(connection, condition, group, lastGroup, group, lastId, page.limit)
}

type PagePlace = NonNullable<StreamsPageRequest['after']>

/**
 * Finds the item in the current list, which may have replaced the one that the user is paging through. Undefined if the
 * item is gone.
 */
function sameItemIn(connection: Connection, edition: number, item: PagePlace): PagePlace | undefined {
  // An id within the range belongs to this very list and needs no query. Otherwise the address
  // decides, and the first item wins if several share it.
  const [first, last] = numbersOf(edition)
  return item.id >= first && item.id <= last
    ? item
    : streamsWithAddresses(connection, [edition], [item.url])[0]
}

/**
 * The highest ids count as newest. Taking up to `limit` items from each edition is enough, since
 * no edition can contribute more to the result.
 */
export function findNewestStreams(connection: Connection, type: StreamType, limit: number): StreamItem[] {
  // Literal values, because SQLite doesn't use the index of favourites for bound parameters.
  const newest = (mark: 'isFavorite = 1' | 'isFavorite = 0') =>
    currentEditionsOfType(connection, type)
      .flatMap(edition => {
        const condition = `${mark} AND StreamItem.id BETWEEN ? AND ? ORDER BY StreamItem.id DESC LIMIT ?`
        return streams(connection, condition, ...numbersOf(edition), limit)
      })
      .sort((a, b) => b.id - a.id)
  // Favourites may fill the whole result, whatever the age of the other items.
  return [...newest('isFavorite = 1'), ...newest('isFavorite = 0')].slice(0, limit)
}

export async function mergeStreamExtras(connection: Connection, id: number, extras: StreamExtras) {
  if (!Object.keys(extras).length) return
  await connection.writeTxn(() => {
    // Read inside the transaction, so that the merge starts from the extras stored at that moment.
    const item = getStreamById(connection, id)
    if (!item) return
    // New values win, key by key, and other keys stay. A nested value is replaced as a whole.
    setAdditionalInfo(item, { ...additionalInfo(item), ...extras })
    connection.run('UPDATE StreamItem SET additionalInfoJson = ? WHERE id = ?', item.additionalInfoJson, id)
  })
}

/** Returns how many flags changed. */
export async function reclassifyAdultFlags(connection: Connection, providerId: number): Promise<number> {
  let changed = 0
  for (const edition of currentEditions(connection, providerId)) {
    let page = streamsOfEdition(connection, edition, scanPage)
    while (page.length) {
      const wrong = page.filter(item => item.isAdultContent !== isAdult(item))
      if (wrong.length) {
        // Flips between 0 and 1, which is right only for the rows just found to be wrong.
        const sql = 'UPDATE StreamItem SET isAdultContent = 1 - isAdultContent WHERE id = ?'
        await connection.writeTxn(() => {
          for (const { id } of wrong) connection.run(sql, id)
        })
        changed += wrong.length
      }
      // Lets waiting events run before the next page.
      await new Promise(setImmediate)
      // Changing flags leaves the ids alone, so continuing after the last one skips nothing. With
      // 2103 items the pages have 2000, 103 and 0.
      page = streamsOfEdition(connection, edition, scanPage, page.at(-1)!.id)
    }
  }
  return changed
}

function isAdult(item: StreamItem): boolean {
  const extras = additionalInfo(item)
  // Takes the first of these that is present; an empty text counts as present and hides the later
  // ones.
  const description = extras?.description ?? extras?.plot ?? extras?.overview ?? extras?.desc
  return isAdultByFlagAndText(item.isAdultContent, { ...item, description })
}

import type { FollowedItem, ListedItem, RememberedItem } from '../../core/catalog'
import type { MovedGroup } from '../../core/groups/movedGroups'
import type { FavoriteMoves } from '../../core/userPreferences'
import type { FavoriteItem } from './api'
import type { Connection } from './connection'
import { isShown, numbersOf } from './editions'
import { isCorruptStoreError } from './storeErrors'
import { listedItems, typeNumber, typeOfNumber } from './streamRows'
import { getStreamsInKeySet } from './streams'

/** Number of re-imports whose address changes are kept, to update the favourites in the preferences later. */
const keptMoves = 100

export async function setStreamFavorite(connection: Connection, id: number, isFavorite: boolean) {
  const sql = 'UPDATE StreamItem SET isFavorite = ? WHERE id = ?'
  return connection.writeTxn(() => {
    connection.run(sql, isFavorite ? 1 : 0, id)
    return isShown(connection, id)
  })
}

const keepMissing = `INSERT OR REPLACE INTO MissingFavorite (providerId, url, name, type, categoryName)
  VALUES (?, ?, ?, ?, ?)`

const forgetMissing = 'DELETE FROM MissingFavorite WHERE providerId = ? AND url = ?'

export async function keepFavorite(connection: Connection, item: FavoriteItem, isFavorite: boolean) {
  const { providerId, url, name, type, categoryName } = item
  await connection.writeTxn(() => {
    if (isFavorite) {
      connection.run(keepMissing, providerId, url.trim(), name, typeNumber(type), categoryName)
      return
    }
    connection.run(forgetMissing, providerId, url.trim())
    const listed = providerId === null ? [] : getStreamsInKeySet(connection, providerId, [url])
    for (const { id } of listed) connection.run('UPDATE StreamItem SET isFavorite = 0 WHERE id = ?', id)
  })
}

export async function markFavoriteStreams(connection: Connection, providerId: number, addresses: string[]) {
  const unmarked = getStreamsInKeySet(connection, providerId, addresses).filter(item => !item.isFavorite)
  if (!unmarked.length) return
  await connection.writeTxn(() => {
    for (const { id } of unmarked) connection.run('UPDATE StreamItem SET isFavorite = 1 WHERE id = ?', id)
  })
}

interface MissingFavorite extends Pick<ListedItem, 'url' | 'name'> {
  type: number | null
  categoryName: string | null
}

/**
 * The favourites in these editions, and those missing from the list. With `skipDamaged`, leaves out damaged items
 * instead of failing. Don't set it in a write transaction, which can't continue after such an error.
 */
export function rememberedFavorites(
  connection: Connection,
  providerId: number,
  editions: readonly number[],
  { skipDamaged = false } = {},
): RememberedItem[] {
  const condition = 'isFavorite = 1 AND StreamItem.id BETWEEN ? AND ?'
  const read = (first: number, last = first): RememberedItem[] => {
    try {
      return listedItems(connection, condition, first, last)
    } catch (error) {
      if (!skipDamaged || !isCorruptStoreError(error)) throw error
      if (first === last) return []
      // Reads only an index, which works even if rows are damaged; then reads each row separately.
      const ids = connection.all<{ id: number }>(`SELECT id FROM StreamItem WHERE ${condition}`, first, last)
      return ids.flatMap(({ id }) => read(id))
    }
  }
  const listed = editions.flatMap(edition => read(...numbersOf(edition)))
  const sql = 'SELECT url, name, type, categoryName FROM MissingFavorite WHERE providerId = ?'
  const missing = connection
    .all<MissingFavorite>(sql, providerId)
    .map(({ url, name, type, categoryName }) => ({
      url,
      name,
      type: type === null ? undefined : typeOfNumber(type),
      categoryName: categoryName ?? undefined,
    }))
  return [...listed, ...missing]
}

/**
 * Marks the favourites in the new list, and records their new addresses and the moved groups for preferences that
 * hold the old ones.
 */
export function moveFavorites(
  connection: Connection,
  providerId: number,
  moves: readonly { from: RememberedItem; to: FollowedItem<{ id: number }> }[],
  groups: readonly MovedGroup[],
) {
  for (const { from } of moves) connection.run(forgetMissing, providerId, from.url)
  for (const { from, to } of moves) {
    const type = from.type === undefined ? null : typeNumber(from.type)
    if (to.item) connection.run('UPDATE StreamItem SET isFavorite = 1 WHERE id = ?', to.item.id)
    else connection.run(keepMissing, providerId, to.url, to.name, type, from.categoryName ?? null)
  }
  const addresses = moves.map(({ from, to }) => [from.url.trim(), to.url]).filter(([from, to]) => from !== to)
  if (!addresses.length && !groups.length) return
  const { lastInsertRowid } = connection.run(
    'INSERT INTO FavoriteMoves (providerId, addresses, movedGroups) VALUES (?, ?, ?)',
    providerId,
    JSON.stringify(Object.fromEntries(addresses)),
    JSON.stringify(groups),
  )
  connection.run('DELETE FROM FavoriteMoves WHERE id <= ?', Number(lastInsertRowid) - keptMoves)
}

/**
 * Returns the address changes after `since`, or all of them if `since` is too high: a store that replaced a broken one
 * starts counting again.
 */
export function getFavoriteMoves(connection: Connection, since: number): FavoriteMoves {
  const latest =
    connection.get<{ seq: number }>(`SELECT seq FROM sqlite_sequence WHERE name = 'FavoriteMoves'`)?.seq ?? 0
  const rows = connection.all<{ providerId: number; addresses: string; movedGroups: string }>(
    'SELECT providerId, addresses, movedGroups FROM FavoriteMoves WHERE id > ? ORDER BY id',
    since > latest ? 0 : since,
  )
  const moves = rows.map(({ providerId, addresses, movedGroups }) => ({
    providerId,
    addresses: JSON.parse(addresses),
    groups: JSON.parse(movedGroups),
  }))
  return { latest, moves }
}

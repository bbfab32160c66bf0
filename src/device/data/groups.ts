import type { StreamType } from '../../core/catalog'
import type { Connection } from './connection'
import { currentEdition, numbersOf } from './editions'
import { typeNumber, typeOfNumber } from './streamRows'

/**
 * The group names stored by the last import, in its order: a playlist's in list order; an Xtream account's by name,
 * followed by those that only its items mention.
 */
export function getCategoryNames(connection: Connection, providerId: number, type: StreamType): string[] {
  const rows = connection.all<{ name: string }>(
    'SELECT name FROM CategoryItem WHERE providerId = ? AND type = ? ORDER BY id',
    providerId,
    typeNumber(type),
  )
  return rows.map(({ name }) => name.trim()).filter(Boolean)
}

/** Replaces the group names that the provider lists. If there are no new ones, the old ones stay. */
export async function replaceCategoriesForProvider(
  connection: Connection,
  providerId: number,
  type: StreamType,
  names: Iterable<string>,
) {
  const all = [...names]
  if (!all.length) return
  await connection.writeTxn(() => {
    connection.run('DELETE FROM CategoryItem WHERE providerId = ? AND type = ?', providerId, typeNumber(type))
    for (const name of all) {
      if (!name) continue
      const sql = 'INSERT INTO CategoryItem (providerId, type, name, itemCount) VALUES (?, ?, ?, 0)'
      connection.run(sql, providerId, typeNumber(type), name)
    }
  })
}

/** The group names found in the items themselves, in list order. */
export function groupNamesOfItems(
  connection: Connection,
  providerId: number,
  type: StreamType,
  options: { excludeAdult?: boolean } = {},
): string[] {
  const edition = currentEdition(connection, providerId, type)
  if (edition === undefined) return []
  const notOnlyAdult = `AND EXISTS (SELECT 1 FROM StreamItem WHERE groupId = StreamGroup.id AND isAdultContent = 0)`
  const sql = `SELECT name FROM StreamGroup
    WHERE id BETWEEN ? AND ? AND name <> '' ${options.excludeAdult ? notOnlyAdult : ''} ORDER BY id`
  return connection.all<{ name: string }>(sql, ...numbersOf(edition)).map(row => row.name)
}

/** The types of the items in each group, with the groups of each edition in list order. */
export function typesOfGroups(connection: Connection, editions: readonly number[]) {
  const typesOf = new Map<string, StreamType[]>()
  const sql = `SELECT StreamGroup.name, type FROM StreamGroup JOIN Edition ON Edition.id = editionId
    WHERE StreamGroup.id BETWEEN ? AND ? ORDER BY StreamGroup.id`
  for (const edition of editions) {
    for (const { name, type } of connection.all<{ name: string; type: number }>(sql, ...numbersOf(edition)))
      typesOf.set(name, [...(typesOf.get(name) ?? []), typeOfNumber(type)])
  }
  return typesOf
}

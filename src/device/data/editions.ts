import type { StreamType } from '../../core/catalog'
import type { Connection } from './connection'
import { typeNumber } from './streamRows'

/**
 * Size of the id range of each edition. An edition contains a provider's items of one kind from one import; no list has
 * as many.
 */
const numbersPerEdition = 2 ** 24

/** The first and last id that the groups and items of an edition can have. */
export function numbersOf(edition: number): [first: number, last: number] {
  return [edition * numbersPerEdition, (edition + 1) * numbersPerEdition - 1]
}

export function isCurrent(connection: Connection, edition: number): boolean {
  return connection.get(`SELECT 1 FROM Edition WHERE id = ? AND state = 'current'`, edition) !== undefined
}

/** Whether an item belongs to a current edition: a window may still hold items from an earlier import. */
export const isShown = (connection: Connection, id: number): boolean =>
  isCurrent(connection, Math.floor(id / numbersPerEdition))

/** Undefined if nothing of this kind was ever imported. */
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
  const sql = `SELECT id FROM Edition WHERE providerId = ? AND state = 'current' ORDER BY type`
  return connection.all<{ id: number }>(sql, providerId).map(edition => edition.id)
}

export function currentEditionsOfType(connection: Connection, type: StreamType): number[] {
  const sql = `SELECT id FROM Edition WHERE type = ? AND state = 'current' ORDER BY id`
  return connection.all<{ id: number }>(sql, typeNumber(type)).map(edition => edition.id)
}

export function allCurrentEditions(connection: Connection): number[] {
  const sql = `SELECT id FROM Edition WHERE state = 'current' ORDER BY id`
  return connection.all<{ id: number }>(sql).map(edition => edition.id)
}

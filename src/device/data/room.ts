import { statSync } from 'node:fs'
import { ImportError } from '../../core/sources/importProblems'
import type { Connection } from './connection'
import { allCurrentEditions, numbersOf } from './editions'

/** Progress, settings and the note that an import has failed must find room when a list finds none. */
const keptFreeBytes = 16 * 2 ** 20

/** Refuses new items before they fill the disk. */
export function refuseOnFullDisk(connection: Connection) {
  if (roomOnDisk(connection) > keptFreeBytes) return
  // Once all of the journal stands in the store, its own room is free. Half of that way would only fill the disk.
  if (roomOnDisk(connection) > 0) connection.db.pragma('wal_checkpoint(TRUNCATE)')
  if (roomOnDisk(connection) <= keptFreeBytes) throw new ImportError('diskFull', 'The disk is full.')
}

/** What waits in the journal will need the same room in the store. */
function roomOnDisk({ file, freeBytes }: Connection): number {
  const journal = statSync(`${file}-wal`, { throwIfNoEntry: false })?.size ?? 0
  return freeBytes(file) - journal
}

/**
 * The limit of the store holds for what is shown: while a list is renewed, old and new items lie side by side in up to
 * twice that room. Inside the transaction that shows new items; fails when they are too many.
 */
export function refuseTooMuch(connection: Connection) {
  const pragma = (name: string) => connection.db.pragma(name, { simple: true }) as number
  const usedBytes = (pragma('page_count') - pragma('freelist_count')) * pragma('page_size')
  if (usedBytes <= connection.limitBytes) return
  const rows = (where = '', ...values: unknown[]) =>
    connection.get<{ rows: number }>(`SELECT count(*) AS rows FROM StreamItem ${where}`, ...values)!.rows
  const shown = allCurrentEditions(connection).map(id => rows('WHERE id BETWEEN ? AND ?', ...numbersOf(id)))
  // Items are much alike in size.
  const shownBytes = (usedBytes * shown.reduce((sum, count) => sum + count, 0)) / rows()
  if (shownBytes > connection.limitBytes)
    throw new ImportError('storeFull', 'All lists together are too large for the store.')
}

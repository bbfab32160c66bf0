import { statSync } from 'node:fs'
import { ImportError } from '../../core/sources/importProblems'
import type { Connection } from './connection'
import { allCurrentEditions, numbersOf } from './editions'

/** Disk space to leave for watch progress, settings and import errors when a list doesn't fit. */
const keptFreeBytes = 16 * 2 ** 20

/** Refuses new items before they fill the disk. */
export function refuseOnFullDisk(connection: Connection) {
  if (roomOnDisk(connection) > keptFreeBytes) return
  // Frees the journal's space by moving its data into the store, but only if there is room for all of it: otherwise,
  // this would just fill the disk.
  if (roomOnDisk(connection) > 0) connection.db.pragma('wal_checkpoint(TRUNCATE)')
  if (roomOnDisk(connection) <= keptFreeBytes) throw new ImportError('diskFull', 'The disk is full.')
}

/** Free disk space, less what the data in the journal will need when it moves into the store. */
function roomOnDisk({ file, freeBytes }: Connection): number {
  const journal = statSync(`${file}-wal`, { throwIfNoEntry: false })?.size ?? 0
  return freeBytes(file) - journal
}

/**
 * Call inside the transaction that switches to new items; throws if there are too many. The store's limit only applies
 * to current items: while a list is being re-imported, old and new ones together may take up to twice that space.
 */
export function refuseTooMuch(connection: Connection) {
  const pragma = (name: string) => connection.db.pragma(name, { simple: true }) as number
  const usedBytes = (pragma('page_count') - pragma('freelist_count')) * pragma('page_size')
  if (usedBytes <= connection.limitBytes) return
  const rows = (where = '', ...values: unknown[]) =>
    connection.get<{ rows: number }>(`SELECT count(*) AS rows FROM StreamItem ${where}`, ...values)!.rows
  const shown = allCurrentEditions(connection).map(id => rows('WHERE id BETWEEN ? AND ?', ...numbersOf(id)))
  // An estimate: items are similar in size.
  const shownBytes = (usedBytes * shown.reduce((sum, count) => sum + count, 0)) / rows()
  if (shownBytes > connection.limitBytes)
    throw new ImportError('storeFull', 'All lists together are too large for the store.')
}

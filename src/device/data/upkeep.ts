import { readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Connection } from './connection'
import { log } from './log'
import { deleteRetiredStreams } from './retiredStreams'

const chunk = 5000
const personalLibraryCleared = 'personal library cleared'

/**
 * Retires editions that were left behind by killed imports, or whose provider is gone. Call this before any import can
 * run: a running one would lose its items.
 */
export async function retireUnfinishedImports(connection: Connection) {
  // Writes without the usual retries, so that opening the store reports a lock by another program.
  connection.run(`
    UPDATE Edition SET state = 'retired'
    WHERE state = 'written' OR providerId NOT IN (SELECT id FROM IptvProvider)`)
}

/**
 * Corrects records of earlier versions, and deletes items that are no longer in any list. Recognises old records by
 * what is wrong with them, so an interrupted run continues at the next start.
 */
export async function runDatabaseMigrations(connection: Connection) {
  try {
    const marked = await updateInChunks(
      connection,
      `UPDATE StreamItem SET isArabic = 1 WHERE id IN
       (SELECT id FROM StreamItem WHERE languageTag = 'AR' AND isArabic = 0 LIMIT ${chunk})`,
    )
    if (marked) log('✅ Migración isArabic completada')
    if (await giveHistoryItsProvider(connection)) log('✅ Migración WatchHistory providerId completada')
    await deleteRetiredStreams(connection)
  } catch (error) {
    log(`background migrations failed (non-fatal): ${(error as Error).stack ?? error}`)
  }
}

/** Deletes the files in which earlier versions stored a list's titles. */
export async function removeOldTitleFiles(documents: string) {
  const names = (await readdir(documents)).filter(name => /^title_(?:index|table)_\d+\./.test(name))
  await Promise.all(names.map(name => rm(join(documents, name), { force: true })))
}

/**
 * Removes all watch history and all favourites, unless that was done before. The store itself records this, so that the
 * record can't be lost while the data remains.
 */
export async function clearPersonalLibraryRecords(connection: Connection, wasDone: boolean) {
  if (connection.get('SELECT 1 FROM DoneOnce WHERE name = ?', personalLibraryCleared)) return false
  await connection.writeTxn(() => {
    connection.run('INSERT OR IGNORE INTO DoneOnce (name) VALUES (?)', personalLibraryCleared)
    if (!wasDone)
      for (const table of ['WatchHistory', 'MissingFavorite']) connection.run(`DELETE FROM ${table}`)
  })
  if (wasDone) return false
  await updateInChunks(
    connection,
    `UPDATE StreamItem SET isFavorite = 0 WHERE id IN
     (SELECT id FROM StreamItem WHERE isFavorite = 1 LIMIT ${chunk})`,
  )
  return true
}

async function updateInChunks(connection: Connection, sql: string): Promise<number> {
  for (let changed = 0; ; ) {
    const { changes } = await connection.writeTxn(() => connection.run(sql))
    changed += changes
    if (changes < chunk) return changed
    await new Promise(setImmediate)
  }
}

/**
 * Early versions stored watch history without its list: assigns those records to the active list. If that list has a
 * record of its own for the same item, deletes the old one.
 */
async function giveHistoryItsProvider(connection: Connection): Promise<number> {
  const active = connection.get<{ id: number }>('SELECT id FROM IptvProvider WHERE isActive = 1 ORDER BY id')
  if (!active || !connection.get('SELECT 1 FROM WatchHistory WHERE providerId = 0')) return 0
  return connection.writeTxn(() => {
    const { changes } = connection.run(
      'UPDATE OR IGNORE WatchHistory SET providerId = ? WHERE providerId = 0',
      active.id,
    )
    connection.run('DELETE FROM WatchHistory WHERE providerId = 0')
    return changes
  })
}

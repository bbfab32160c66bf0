import type { Connection } from './connection'
import { numbersOf } from './editions'
import { log } from './log'
import { isCorruptStoreError, isStoragePressureError } from './storeErrors'

/** Rows deleted at a time. That takes about ten milliseconds, too little to noticeably delay other requests. */
const turnSize = 2000

/**
 * Deletes the rows that are no longer in any list, in short turns, and returns the number of deleted items. Fails if
 * the store stays locked or full, or there is too little memory; the next import or start then deletes the rest.
 */
export async function deleteRetiredStreams(connection: Connection): Promise<number> {
  let deleted = 0
  for (const { id } of connection.all<{ id: number }>(`SELECT id FROM Edition WHERE state = 'retired'`)) {
    try {
      deleted += await deleteInTurns(connection, itemsOfEdition, ...numbersOf(id))
      await deleteTitleKeys(connection, id)
      await connection.writePatiently(() => {
        connection.run('DELETE FROM StreamGroup WHERE id BETWEEN ? AND ?', ...numbersOf(id))
        connection.run('DELETE FROM Edition WHERE id = ?', id)
      })
    } catch (error) {
      // Damaged rows stay for good. They mustn't block the deletion of later ones, or the store would grow with each
      // import.
      if (!isCorruptStoreError(error)) throw error
      log(`damaged rows of edition ${id} can’t be deleted: ${error}`)
    }
  }
  return deleted
}

export function deleteTitleKeys(connection: Connection, edition: number) {
  const sql = `DELETE FROM TitleKey WHERE editionId = ? AND (keyHash, itemNumber) IN
    (SELECT keyHash, itemNumber FROM TitleKey WHERE editionId = ? LIMIT ?)`
  return deleteInTurns(connection, sql, edition, edition)
}

const itemsOfEdition = `DELETE FROM StreamItem WHERE id IN
  (SELECT id FROM StreamItem WHERE id BETWEEN ? AND ? ORDER BY id LIMIT ?)`

/**
 * Repeats a DELETE statement until no rows are left. Its last parameter is the number of rows to delete. If the store
 * is locked or full, or there is too little memory, the batches get smaller, down to single rows.
 */
async function deleteInTurns(connection: Connection, sql: string, ...values: number[]) {
  let deleted = 0
  for (let size = turnSize; ; ) {
    try {
      const { changes } = await connection.writePatiently(() => connection.run(sql, ...values, size))
      if (!changes) return deleted
      deleted += changes
    } catch (error) {
      if (!isStoragePressureError(error) || size === 1) throw error
      size = size === turnSize ? (connection.isTvDevice ? 25 : 400) : Math.floor(size / 2)
      log(`under pressure, deleting ${size} rows at a time: ${error}`)
    }
    await new Promise(setImmediate)
  }
}

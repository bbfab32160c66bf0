import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'

/**
 * Locks the folder so that no second service can use it: devices that listen to a document through one service would
 * miss changes made through the other. The lock is released when it is disposed, or when the process ends, even after
 * a crash.
 */
export function claimFolder(folder: string): Disposable {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const lock = new Database(join(folder, 'in-use.lock'), { timeout: 0 })
  try {
    lock.exec('BEGIN EXCLUSIVE')
  } catch (error) {
    lock.close()
    if ((error as { code?: string }).code !== 'SQLITE_BUSY') throw error
    throw new Error(
      `A cloud service already runs on the data folder ${folder}. Close it, or choose another with --data.`,
    )
  }
  return { [Symbol.dispose]: () => void lock.close() }
}

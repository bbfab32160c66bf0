import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'

/**
 * Keeps a second service off this folder until the claim is disposed or the process ends, for whatever reason: changes
 * made through one would never reach the devices connected to the other.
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

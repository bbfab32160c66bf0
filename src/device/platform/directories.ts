import { mkdirSync } from 'node:fs'
import { join, resolve } from 'node:path'
import Database from 'better-sqlite3'

/** Where the player keeps its files. */
export interface Directories {
  /** The whole of it; preferences and secrets lie here. */
  root: string
  documents: string
  support: string
  /** Kept over a restart, but nothing in it is missed when it goes. */
  temporary: string
}

export function openDirectories(dataFolder: string): Directories {
  const root = resolve(dataFolder)
  const inside = (name: string) => join(root, name)
  const directories = {
    root,
    documents: inside('documents'),
    support: inside('support'),
    temporary: inside('temporary'),
  }
  for (const path of Object.values(directories)) mkdirSync(path, { recursive: true, mode: 0o700 })
  return directories
}

/** Another process of the player works on the data folder. */
export class DataFolderInUse extends Error {
  override name = 'DataFolderInUse'
}

const claims = new Set<Database.Database>()

/**
 * Keeps every other process off this data folder until the claim is disposed or the process ends, however it ends:
 * an exclusive transaction is a lock of the operating system, so a kill leaves nothing behind.
 */
export function claimDataFolder(dataFolder: string): Disposable {
  const root = resolve(dataFolder)
  mkdirSync(root, { recursive: true, mode: 0o700 })
  const lock = new Database(join(root, 'in-use.lock'), { timeout: 0 })
  try {
    lock.exec('BEGIN EXCLUSIVE')
  } catch (error) {
    lock.close()
    if ((error as { code?: string }).code !== 'SQLITE_BUSY') throw error
    throw new DataFolderInUse(
      `A player already runs on the data folder ${root}. Close it, or choose another with --data.`,
    )
  }
  // A lock that nobody refers to would be collected, and with it the claim.
  claims.add(lock)
  return {
    [Symbol.dispose]() {
      claims.delete(lock)
      lock.close()
    },
  }
}

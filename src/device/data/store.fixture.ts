import { closeSync, openSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { onTestFinished } from 'vitest'
import { type NewStreamItem, newProvider, newStreamItem, type StreamItem } from '../../core/catalog'
import { type Clock, ManualClock } from '../../core/clock'
import { AccountStore } from '../platform/accounts'
import type { Secrets } from '../platform/secrets'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import { Connection } from './connection'
import { Providers } from './providers'

export interface TestStoreOptions {
  isTvDevice?: boolean
  maxSizeMiB?: number
  clock?: Clock
  freeBytes?: () => number
}

/** A real store in a folder of its own, with one provider. */
export async function openTestStore(options: TestStoreOptions = {}) {
  const folder = temporaryFolder()
  const file = join(folder, 'telvane.db')
  const storeOptions = {
    file,
    maxSizeMiB: 64,
    isTvDevice: false,
    clock: new ManualClock(),
    documents: folder,
    ...options,
  }
  const connection = new Connection(storeOptions)
  onTestFinished(() => connection.close())
  const secrets = memorySecrets()
  const providers = new Providers(connection, new AccountStore(secrets))
  const provider = await providers.save(newProvider({ isM3u: false, name: 'Casa', isActive: true }, 1))
  return { connection, providers, provider, secrets, storeOptions }
}

export function memorySecrets(): Secrets & { values: Map<string, string> } {
  const values = new Map<string, string>()
  return {
    values,
    read: async key => values.get(key),
    write: async (key, value) => void values.set(key, value),
    remove: async key => void values.delete(key),
    keys: async () => [...values.keys()],
  }
}

export function items(count: number, fields: Partial<NewStreamItem> = {}): StreamItem[] {
  return Array.from({ length: count }, (_, i) =>
    newStreamItem({
      type: 'movie',
      name: `Film ${i + 1}`,
      url: `http://tv.example/movie/@1:user/@1:password/${i + 1}.mp4`,
      categoryName: 'Cine',
      ...fields,
    }),
  )
}

/** Overwrites a page in the middle of a table or index. */
export function damagePage(file: string, part: string) {
  const db = new Database(file)
  db.pragma('wal_checkpoint(TRUNCATE)')
  const pages = db
    .prepare(`SELECT pageno, pgsize FROM dbstat WHERE name = ? AND pagetype = 'leaf'`)
    .all(part) as { pageno: number; pgsize: number }[]
  db.close()
  const { pageno, pgsize } = pages[Math.floor(pages.length / 2)]!
  const store = openSync(file, 'r+')
  writeSync(store, Buffer.alloc(pgsize, 0x5a), 0, pgsize, (pageno - 1) * pgsize)
  closeSync(store)
}

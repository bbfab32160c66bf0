/*
 * Prepares the store that the data measurements share. The order is fixed: the database must be
 * open before `data` can save the provider, and the list is written under the id which that
 * returns. The list goes through a separate `CatalogWriter`, which gets its options from the open
 * database. Database and writer are handed over in use, and nothing here closes them.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { newProvider } from '../src/core/catalog'
import { CatalogWriter } from '../src/device/data/catalogWriter'
import { LocalDatabase } from '../src/device/data/localDatabase'
import { storeItems } from '../src/device/data/storeItems.fixture'
import { openDirectories } from '../src/device/platform/directories'
import { SecretStore } from '../src/device/platform/secrets'
import { largeCatalog } from './largeCatalog'

/** Creates the data folder of a player with one provider of 300,000 items. It is deleted when the process exits. */
export async function fillStore() {
  const folder = mkdtempSync(join(tmpdir(), 'player-bench-'))
  // Uses the synchronous call, because Node runs no asynchronous work after `exit`.
  process.once('exit', () => rmSync(folder, { recursive: true, force: true }))
  const directories = openDirectories(folder)
  const secrets = new SecretStore(directories.root)
  const database = new LocalDatabase({ directories, secrets, isTvDevice: false })
  await database.init()
  const provider = await database.data.saveProvider({
    ...newProvider({
      isM3u: false,
      name: 'Large',
      isActive: true,
      xtreamBaseUrl: 'http://127.0.0.1:9',
      xtreamUser: 'user',
      xtreamPassword: 'password',
    }),
    lastSyncAt: Date.now(),
    lastSyncStatus: 'ok',
  })
  const items = largeCatalog()
  const writer = new CatalogWriter(database.storeOptions)
  await storeItems(writer.replaceCatalog(provider.id), items)
  return {
    folder,
    database,
    /** A getter, because `database.data` changes each time the database is opened. */
    get data() {
      // Destructuring calls this once, so whoever reopens the database afterwards must read it
      // again.
      return database.data
    },
    writer,
    items,
    providerId: provider.id,
  }
}

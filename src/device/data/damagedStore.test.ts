import { closeSync, openSync, writeSync } from 'node:fs'
import { expect, onTestFinished, test } from 'vitest'
import { CatalogWriter } from './catalogWriter'
import { Connection } from './connection'
import { DataService } from './dataService'
import { items, openTestStore } from './store.fixture'
import { storeItems } from './storeItems.fixture'

/** A store whose items can no longer all be read. */
async function openDamagedStore() {
  const store = await openTestStore()
  const { connection, provider, secrets, storeOptions } = store
  const replaceAll = async () => {
    const writer = new CatalogWriter(storeOptions)
    await storeItems(writer.replaceCatalog(provider.id), items(3000, { rawData: 'x'.repeat(500) }))
    await writer.close()
  }
  await replaceAll()
  connection.db.pragma('wal_checkpoint(TRUNCATE)')
  const pages = connection.all<{ pageno: number; pgsize: number }>(
    `SELECT pageno, pgsize FROM dbstat WHERE name = 'StreamItem' AND pagetype = 'leaf'`,
  )
  const { pageno, pgsize } = pages[Math.floor(pages.length / 2)]!
  const file = openSync(storeOptions.file, 'r+')
  writeSync(file, Buffer.alloc(pgsize, 0x5a), 0, pgsize, (pageno - 1) * pgsize)
  closeSync(file)

  // Pages that were read before are still in the memory of the first.
  const reopened = new Connection(storeOptions)
  onTestFinished(() => reopened.close())
  const data = new DataService(reopened, secrets, storeOptions.documents)
  const readAll = () => data.findStreamsPage({ providerId: provider.id, type: 'movie', limit: 5000 })
  return { data, providerId: provider.id, connection: reopened, replaceAll, readAll }
}

test('a list with damaged items asks to be loaded again, and then is whole', async () => {
  const { connection, data, providerId, replaceAll, readAll } = await openDamagedStore()
  await expect(readAll()).rejects.toMatchObject({ code: 'SQLITE_CORRUPT' })
  expect(await data.getProviderById(providerId)).toMatchObject({ name: 'Casa', lastSyncStatus: 'error' })

  for (let i = 0; i < 3; i++) await replaceAll()
  expect(await readAll()).toHaveLength(3000)
  const stored = connection.get<{ rows: number }>(
    'SELECT count(*) AS rows FROM StreamItem INDEXED BY streamsOfGroup',
  )
  expect(stored!.rows, 'the present list and what is left of the damaged one').toBeLessThanOrEqual(6000)
})

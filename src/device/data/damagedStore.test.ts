import { expect, onTestFinished, test } from 'vitest'
import { CatalogWriter } from './catalogWriter'
import { Connection } from './connection'
import { DataService } from './dataService'
import { damagePage, items, openTestStore } from './store.fixture'
import { storeItems } from './storeItems.fixture'

/** A store whose items can no longer all be read. */
async function openDamagedStore() {
  const store = await openTestStore()
  const { provider, secrets, storeOptions } = store
  const replaceAll = async () => {
    const writer = new CatalogWriter(storeOptions)
    await storeItems(writer.replaceCatalog(provider.id), items(3000, { rawData: 'x'.repeat(500) }))
    await writer.close()
  }
  await replaceAll()
  damagePage(storeOptions.file, 'StreamItem')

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

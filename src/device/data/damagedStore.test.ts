import { closeSync, openSync, readSync, writeSync } from 'node:fs'
import { expect, onTestFinished, test } from 'vitest'
import { CatalogWriter } from './catalogWriter'
import { Connection } from './connection'
import { DataService } from './dataService'
import { mendTables } from './mendTables'
import { damagePage, items, openTestStore } from './store.fixture'
import { storeItems } from './storeItems.fixture'
import { saveWatchProgress } from './watchHistory'

/** A store with some unreadable items. All items that meet the SQL condition `favorites` are favourites. */
async function openDamagedStore(favorites = 'false') {
  const store = await openTestStore()
  const { provider, secrets, storeOptions } = store
  const replaceAll = async (firstName = 'Film 1') => {
    const writer = new CatalogWriter(storeOptions)
    const films = items(3000, { rawData: 'x'.repeat(500) })
    films[0]!.name = firstName
    await storeItems(writer.replaceCatalog(provider.id), films)
    await writer.close()
  }
  await replaceAll()
  store.connection.run(`UPDATE StreamItem SET isFavorite = 1 WHERE ${favorites}`)
  damagePage(storeOptions.file, 'StreamItem')

  // Needed because the first connection still has the intact pages in memory.
  const reopened = new Connection(storeOptions)
  onTestFinished(() => reopened.close())
  const data = new DataService(reopened, secrets, storeOptions.documents)
  const readAll = () => data.findStreamsPage({ providerId: provider.id, type: 'movie', limit: 5000 })
  return { data, providerId: provider.id, connection: reopened, replaceAll, readAll }
}

test('asks to reload a list with damaged items, which repairs it', async () => {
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

test('a favourite with a new name stays marked when its damaged list is reloaded', async () => {
  const { replaceAll, readAll } = await openDamagedStore('id = (SELECT min(id) FROM StreamItem)')
  await replaceAll('Film 1 4K')
  expect((await readAll()).filter(item => item.isFavorite).map(({ name }) => name)).toEqual(['Film 1 4K'])
})

test('reloads a list although some of its favourites are damaged, and keeps the others', async () => {
  const { replaceAll, readAll } = await openDamagedStore('id % 10 = 0')
  await replaceAll()
  const marked = (await readAll()).filter(item => item.isFavorite)
  expect(marked.length).toBeGreaterThan(290)
  expect(marked.length).toBeLessThan(300)
})

const film = { type: 'movie', name: 'Norte'.repeat(30), position: 0, duration: 0 } as const

/** A store whose watch history and free pages are damaged. */
async function openStoreWithDamagedHistory(itemCount: number) {
  const { connection, provider, storeOptions } = await openTestStore()
  const { file } = storeOptions
  const record = { ...film, providerId: provider.id }
  const writer = new CatalogWriter(storeOptions)
  await storeItems(writer.replaceCatalog(provider.id), items(itemCount))
  await writer.close()
  for (let i = 0; i < 100; i++) await saveWatchProgress(connection, { ...record, streamId: `http://h/${i}` })
  connection.db.exec('CREATE TABLE Gone AS SELECT * FROM WatchHistory; DROP TABLE Gone')
  damagePage(file, 'WatchHistory')
  const store = openSync(file, 'r+')
  const header = Buffer.alloc(100)
  readSync(store, header, 0, header.length, 0)
  const [pageSize, firstFreePage] = [header.readUInt16BE(16), header.readUInt32BE(32)]
  writeSync(store, Buffer.alloc(pageSize, 0x5a), 0, pageSize, (firstFreePage - 1) * pageSize)
  closeSync(store)
  const reopen = () => {
    const reopened = new Connection(storeOptions)
    onTestFinished(() => reopened.close())
    return reopened
  }
  return { file, record, reopen }
}

test('repairs the watch history even if the store’s free pages are damaged, too', async () => {
  const { record, reopen } = await openStoreWithDamagedHistory(1)
  const reopened = reopen()
  mendTables(reopened.db)
  expect(reopened.all('SELECT name FROM IptvProvider')).toEqual([{ name: 'Casa' }])
  await saveWatchProgress(reopened, { ...record, streamId: 'http://h/new' })
  const { known } = reopened.get<{ known: number }>('SELECT count(*) AS known FROM WatchHistory')!
  expect(known).toBeGreaterThan(50)
  expect(reopened.db.pragma('integrity_check', { simple: true })).toBe('ok')
})

test('reports a store as broken, so that it is replaced, if nothing could ever be saved in it again', async () => {
  const { file, reopen } = await openStoreWithDamagedHistory(1000)
  damagePage(file, 'StreamItem')
  for (let start = 0; start < 2; start++)
    expect(() => mendTables(reopen().db)).toThrow(expect.objectContaining({ code: 'SQLITE_CORRUPT' }))
})

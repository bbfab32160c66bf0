import { expect, onTestFinished, test } from 'vitest'
import { newProvider, newStreamItem } from '../../core/catalog'
import { CatalogWriter } from './catalogWriter'
import { items, openTestStore, type TestStoreOptions } from './store.fixture'
import { storeItems } from './storeItems.fixture'
import { countStreamsByType, findStreamsPage, getStreamsByIds } from './streams'
import { retireUnfinishedImports } from './upkeep'

async function openWriter(options?: TestStoreOptions) {
  const store = await openTestStore(options)
  const writer = new CatalogWriter(store.storeOptions)
  onTestFinished(() => writer.close())
  const names = () =>
    findStreamsPage(store.connection, { providerId: store.provider.id, type: 'movie', limit: 100 }).map(
      item => item.name,
    )
  return { ...store, writer, names }
}

test('shows the old list until the new one is complete', async () => {
  const { writer, provider, names, connection } = await openWriter({ isTvDevice: true })
  await storeItems(writer.replaceCatalog(provider.id), items(2, { name: 'Old' }))
  const arriving = writer.replaceCatalog(provider.id)
  const list = items(4001, { name: 'New' })
  await arriving.put(list)
  expect(names()).toEqual(['Old', 'Old'])
  await arriving.finish()
  expect(new Set(names())).toEqual(new Set(['New']))
  expect(getStreamsByIds(connection, [list[4000]!.id])).toEqual([{ ...list[4000], providerId: provider.id }])
})

test('a failed import leaves the old list intact', async () => {
  const { writer, provider, names } = await openWriter({ isTvDevice: true })
  await storeItems(writer.replaceKind(provider.id, 'movie'), items(3))
  const broken = [...items(2000, { name: 'New' }), { ...items(1)[0]!, name: null as unknown as string }]
  await expect(storeItems(writer.replaceKind(provider.id, 'movie'), broken)).rejects.toThrow()
  expect(names()).toEqual(['Film 1', 'Film 2', 'Film 3'])
})

test('replaces a single kind, and keeps it if there are no new items', async () => {
  const { writer, provider, connection } = await openWriter()
  const series = newStreamItem({ type: 'series', name: 'Serie', url: 'http://h/1', categoryName: 'S' })
  await storeItems(writer.replaceCatalog(provider.id), [...items(2), series])
  await storeItems(writer.replaceKind(provider.id, 'movie'), items(3))
  await storeItems(writer.replaceKind(provider.id, 'movie'), [])
  expect(countStreamsByType(connection, provider.id)).toEqual({ live: 0, movie: 3, series: 1 })
})

test('items that arrive bit by bit appear together, or not at all', async () => {
  const { writer, provider, names } = await openWriter()
  const dropped = writer.replaceKind(provider.id, 'movie')
  await dropped.put(items(2))
  await dropped.discard()
  expect(names()).toEqual([])
  const kept = writer.replaceKind(provider.id, 'movie')
  await kept.put(items(1, { name: 'One' }))
  await kept.put(items(1, { name: 'Two' }))
  expect(names()).toEqual([])
  await kept.finish()
  expect(names()).toEqual(['One', 'Two'])
})

test('refuses items that don’t fit, and keeps the old list intact', async () => {
  let freeBytes = 2 ** 30
  const { writer, provider, providers, connection } = await openWriter({
    maxSizeMiB: 8,
    freeBytes: () => freeBytes,
  })
  const large = (count: number) => items(count, { rawData: 'x'.repeat(500) })
  const stored = () => countStreamsByType(connection, provider.id).movie
  const replace = (count: number) => storeItems(writer.replaceCatalog(provider.id), large(count))
  await replace(8000)
  // Old and new items together exceed the store's limit.
  await replace(7000)
  await writer.settled()
  expect(stored()).toBe(7000)

  const second = await providers.save(newProvider({ isM3u: false, name: 'Otra' }, 1))
  await expect(storeItems(writer.replaceCatalog(second.id), large(6000))).rejects.toMatchObject({
    code: 'storeFull',
  })
  await expect(replace(40_000)).rejects.toMatchObject({ code: 'storeFull' })
  freeBytes = 2 ** 20
  await expect(replace(10)).rejects.toMatchObject({ code: 'diskFull' })
  expect(stored()).toBe(7000)
})

test('an import fails instead of showing a partial list if its items were mistaken for leftovers', async () => {
  const { writer, provider, names, connection } = await openWriter()
  await storeItems(writer.replaceKind(provider.id, 'movie'), items(1))
  const arriving = writer.replaceKind(provider.id, 'movie')
  await arriving.put(items(3))
  await retireUnfinishedImports(connection)
  await expect(arriving.finish()).rejects.toThrow('dropped')
  expect(names()).toEqual(['Film 1'])
})

test('a provider deleted during its import stays deleted', async () => {
  const { writer, provider, providers, connection } = await openWriter()
  const arriving = writer.replaceKind(provider.id, 'movie')
  await arriving.put(items(1))
  await providers.remove(provider.id)
  await expect(arriving.finish()).rejects.toThrow('deleted')
  expect(countStreamsByType(connection, provider.id).movie).toBe(0)
})

test('updates the number of items at the end of an import', async () => {
  const { writer, provider, providers } = await openWriter()
  await storeItems(writer.replaceCatalog(provider.id), [...items(2), ...items(1, { type: 'live' })])
  expect(await writer.finishImport(provider.id)).toBe(3)
  expect(await providers.byId(provider.id)).toMatchObject({ channelCount: 3 })
})

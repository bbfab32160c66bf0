/*
 * Checks where a provider's group names come from: the list it supplies, the groups of its items,
 * or the file that caches them between runs.
 */
import { expect, onTestFinished, test } from 'vitest'
import { CatalogWriter } from './catalogWriter'
import { DataService } from './dataService'
import { items, openTestStore } from './store.fixture'
import { storeItems } from './storeItems.fixture'

async function openData() {
  const store = await openTestStore()
  const writer = new CatalogWriter(store.storeOptions)
  onTestFinished(() => writer.close())
  // Another service on the same connection and folder has nothing cached in memory yet, so it
  // stands for a restarted player.
  const newService = () => new DataService(store.connection, store.secrets, store.storeOptions.documents)
  return { data: newService(), newService, writer, providerId: store.provider.id }
}

test('returns the provider’s groups in its order, and keeps them if it lists none', async () => {
  const { data, writer, providerId } = await openData()
  await writer.replaceCategoriesForProvider(providerId, 'movie', ['B', '', 'A'])
  expect(await data.getDistinctCategories(providerId, 'movie')).toEqual(['B', 'A'])
  // An empty list returns before the old names are deleted, whereas the blank name above is merely
  // skipped.
  await writer.replaceCategoriesForProvider(providerId, 'movie', [])
  expect(await data.getDistinctCategories(providerId, 'movie')).toEqual(['B', 'A'])
  expect(await data.getDistinctCategories(providerId, 'series')).toEqual([])
})

test('uses the items’ own groups if the provider lists none, even after a restart', async () => {
  const { data, newService, writer, providerId } = await openData()
  const [adult, drama, blank] = [
    items(1, { categoryName: 'XXX', isAdultContent: true }),
    items(2, { categoryName: 'Drama' }),
    items(1, { categoryName: ' ' }),
  ]
  await storeItems(writer.replaceCatalog(providerId), [...adult, ...drama, ...blank])
  await writer.finishImport(providerId)
  expect(await data.getDistinctCategories(providerId, 'movie')).toEqual(['XXX', 'Drama'])
  const restarted = newService()
  await restarted.restoreCategoryCacheForProvider(providerId)
  // The changed order shows that the names now come from the file, which holds them sorted; the
  // first answer, read from the store, had list order. The blank group is in neither.
  expect(await restarted.getDistinctCategories(providerId, 'movie')).toEqual(['Drama', 'XXX'])
})

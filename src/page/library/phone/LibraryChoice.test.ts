/*
 * Tests `LibraryChoice` with a real `CatalogScreenState` and the catalog from the fixture; only
 * the search and the opening of a title's page are replaced. Each test stores films, reads them
 * back as catalog items and passes one to `tap`.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { openCatalog } from '../../data/catalog.fixture'
import { openTitleDetails } from '../../details/openTitleDetails'
import type { FocusNode } from '../../ui/focus'
import { CatalogScreenState } from './CatalogScreenState'
import { LibraryChoice } from './LibraryChoice'

// Replaces the module's functions with mocks, so that opening a page only records the call.
vi.mock(import('../../details/openTitleDetails'))

test('the chosen film can be marked as a favourite after an import has changed its address', async () => {
  const { catalog, provider, data, preferences, imports, store } = await openCatalog()
  // The day is part of the address: Norte moves from `/1/Norte.mkv` to `/2/Norte.mkv` while its
  // name stays the same.
  const importFilms = async (day: number) => {
    const films = ['Norte', 'Sur'].map(name => ({ name, url: `http://tv.example/${day}/${name}.mkv` }))
    await store(provider.id, 'movie', films)
    await catalog.itemsChanged()
    return data.findStreamsPage({ providerId: provider.id, type: 'movie', limit: 10 })
  }
  const [film] = await importFilms(1)
  const search = { searchCatalogWithAi: vi.fn() }
  const screen = new CatalogScreenState('movies', { catalog, data, search, preferences, imports })
  const choice = new LibraryChoice({ catalog }, screen)
  // Without `follow`, the choice would keep the item from before the import. Its reactions are
  // stopped even if an expectation fails.
  onTestFinished(choice.follow())
  choice.tap(film!, {} as FocusNode)

  const [today] = await importFilms(2)
  await vi.waitFor(() => expect(choice.isChosen(today!)).toBe(true))
  await catalog.favorites.toggleFavorite(choice.item!)
  expect(await data.getStreamById(today!.id)).toMatchObject({ name: 'Norte', isFavorite: true })
})

test('on a keyboard, choosing a title again opens its page', async () => {
  const { catalog, provider, data, preferences, imports, store } = await openCatalog()
  await store(provider.id, 'movie', [{ name: 'Norte', url: 'http://tv.example/norte.mkv' }])
  const [film] = await data.findStreamsPage({ providerId: provider.id, type: 'movie', limit: 1 })
  const search = { searchCatalogWithAi: vi.fn() }
  const screen = new CatalogScreenState('movies', { catalog, data, search, preferences, imports })
  const choice = new LibraryChoice({ catalog }, screen)
  // The empty tile has no element, so there is nothing to scroll into view. No input is simulated:
  // the second tap relies on `isMovedByKeys` being true from the start.
  choice.tap(film!, {} as FocusNode)
  expect(choice.item).toMatchObject({ name: 'Norte' })
  expect(openTitleDetails).not.toHaveBeenCalled()
  choice.tap(film!, {} as FocusNode)
  expect(openTitleDetails).toHaveBeenCalledOnce()
})

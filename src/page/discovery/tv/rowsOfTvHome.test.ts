import { observable, runInAction } from 'mobx'
import { expect, onTestFinished, test, vi } from 'vitest'
import { memoryPreferences } from '../../../core/preferences'
import { numbered, openCatalog } from '../../data/catalog.fixture'
import type { AppObjects } from '../../window/AppObjects'
import { rowsOfTvHome } from './rowsOfTvHome'
import { heroRow } from './TvHomeHero'
import { TvHomeTitles } from './TvHomeTitles'

/** The TV home of a user with one list, and how many cards its rows have. */
async function openHome({ hasKey }: { hasKey: boolean }) {
  const { catalog, data, provider, addProvider, store } = await openCatalog()
  await store(provider.id, 'movie', [{ name: 'Norte' }, { name: 'Sur' }])
  await catalog.itemsChanged()
  const discovery = {
    hasMetadataKey: async () => hasKey,
    fetchTmdbList: async () => [],
    loadPlatformNewsDaily: async () => [],
  }
  const app = { catalog, device: { data, discovery }, preferences: memoryPreferences() }
  const titles = new TvHomeTitles(app as unknown as AppObjects)
  const below = rowsOfTvHome(titles, data)[hasKey ? 'withKey' : 'ofOwnList']
  const imports = observable({ isImporting: false, providerId: 0 }) as AppObjects['imports']
  const rows = [heroRow(titles, { catalog, imports }), ...below]
  onTestFinished(titles.lists.follow(() => rows.map(row => row.refresh?.())))
  titles.setRegion('ES')
  const shown = () => Object.fromEntries(rows.map(({ zone, cards }) => [zone, cards.length]))
  return { catalog, imports, addProvider, store, rows, shown }
}

test('without a key the rows come from the user’s list; if it has only channels, the top row leads to them', async () => {
  const { catalog, imports, addProvider, store, rows, shown } = await openHome({ hasKey: false })
  await vi.waitFor(() => expect(shown()).toEqual({ hero: 1, begun: 0, movies: 2, series: 0 }))
  const channels = await addProvider('Canales')
  await store(channels.id, 'live', numbered('Canal', 3))
  await catalog.activateProvider(channels.id)
  await vi.waitFor(() => expect(shown()).toEqual({ hero: 1, begun: 0, movies: 0, series: 0 }))
  expect(rows[0]!.cards[0]!.key).toBe('Ver canales')
  runInAction(() => Object.assign(imports, { isImporting: true, providerId: channels.id }))
  expect(rows[0]).toMatchObject({ cards: [], isLoading: true })
  // The import of another list adds nothing here.
  runInAction(() => Object.assign(imports, { providerId: 99 }))
  expect(rows[0]).toMatchObject({ cards: [{ key: 'Ver canales' }], isLoading: false })
})

test('with a key but no answer, the ways to search for a title remain', async () => {
  vi.stubGlobal('navigator', { onLine: false })
  onTestFinished(() => void vi.unstubAllGlobals())
  const { shown } = await openHome({ hasKey: true })
  await vi.waitFor(() =>
    expect(shown()).toEqual({ hero: 0, begun: 0, picks: 0, platforms: 7, news: 0, whereToWatch: 2 }),
  )
})

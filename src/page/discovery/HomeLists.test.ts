import { expect, onTestFinished, test, vi } from 'vitest'
import { genres } from '../../core/discovery/genres'
import type { DiscoveryApi } from '../../device/api'
import { openCatalog } from '../data/catalog.fixture'
import { HomeLists } from './HomeLists'

async function openLists({ hasKey }: { hasKey: boolean }) {
  const { catalog, data, provider, store } = await openCatalog()
  const { id } = provider
  const logo = 'http://h/p.jpg'
  await store(id, 'movie', [
    { name: 'ES - Norte (2020) 4K', logo, categoryName: 'ES | DRAMAS' },
    { name: 'XXX: Norte', logo, categoryName: 'XXX' },
    { name: 'DE - Sur (2021)', logo, categoryName: 'DE | DRAMEN' },
    { name: 'DE - Norte (2020)', logo, categoryName: 'DE | DRAMEN' },
  ])
  await store(id, 'series', [{ name: 'Faro', categoryName: 'SERIES TERROR' }])
  await catalog.itemsChanged()
  const discovery = {
    hasMetadataKey: async () => hasKey,
    fetchTmdbList: vi.fn(async () => []),
    discoverByGenrePage: vi.fn(async () => ({ items: [], totalPages: 1 })),
  }
  const findLatestAdditions = vi.spyOn(data, 'findLatestAdditions')
  const lists = new HomeLists({ catalog, device: { data, discovery } })
  await vi.waitFor(() => expect(lists.source).toBeDefined())
  const films = async () => (await lists.fetchTmdbList('trendingMoviesWeek'))!.items
  return { lists, catalog, id, films, findLatestAdditions, discovery }
}

const genreNamed = (name: string) => genres.find(genre => genre.name === name)!

test('without a key the home shows the latest additions to the list, and requests them once until the items change', async () => {
  const { lists, catalog, films, findLatestAdditions, discovery } = await openLists({ hasKey: false })
  expect((await films()).map(({ title, own }) => [title, own?.categoryName])).toEqual([
    ['Norte', 'DE | DRAMEN'],
    ['Sur', 'DE | DRAMEN'],
  ])
  await films()
  expect(findLatestAdditions).toHaveBeenCalledOnce()
  const onChange = vi.fn()
  const stop = lists.follow(onChange)
  await catalog.itemsChanged()
  expect(onChange).toHaveBeenCalled()
  await films()
  expect(findLatestAdditions).toHaveBeenCalledTimes(2)
  expect(discovery.fetchTmdbList).not.toHaveBeenCalled()
  stop()
})

test('the home respects the group filter for films, and opens the copy in a favourite group', async () => {
  const { lists, catalog, id, films } = await openLists({ hasKey: false })
  await catalog.favorites.setFavoriteGroups('movies', ['ES | DRAMAS'])
  expect((await films()).map(({ title, own }) => [title, own?.name])).toEqual([
    ['Norte', 'ES - Norte (2020) 4K'],
    ['Sur', 'DE - Sur (2021)'],
  ])
  await catalog.updateUserPreferences({ moviesGroupIncludeFiltersByProvider: { [id]: ['es'] } })
  expect((await films()).map(({ title }) => title)).toEqual(['Norte'])
  expect((await lists.ownGenres()).map(({ name }) => name)).toEqual(['Drama', 'Terror'])
  await catalog.updateUserPreferences({ seriesGroupExcludeFiltersByProvider: { [id]: ['SERIES'] } })
  expect((await lists.ownGenres()).map(({ name }) => name)).toEqual(['Drama'])
})

test('titles that can’t be looked up yet are shown as they are until they can', async () => {
  const { lists, catalog, films } = await openLists({ hasKey: false })
  await catalog.favorites.setFavoriteGroups('movies', ['ES | DRAMAS'])
  const first = async () => (await films())[0]!.own?.categoryName
  const onChange = vi.fn()
  onTestFinished(lists.follow(onChange))
  let endWait!: (found: null) => void
  const wait = new Promise<null>(resolve => (endWait = resolve))
  vi.spyOn(catalog.titles, 'findTitle').mockReturnValue(wait)
  expect(await first()).toBe('DE | DRAMEN')
  expect(onChange).not.toHaveBeenCalled()
  vi.restoreAllMocks()
  endWait(null)
  await vi.waitFor(() => expect(onChange).toHaveBeenCalledOnce())
  expect(await first()).toBe('ES | DRAMAS')
})

test('a genre comes from the service, or without a key from the groups of that name', async () => {
  const query = { genre: genreNamed('Terror'), kind: 'series', region: 'ES' } as const
  const without = await openLists({ hasKey: false })
  expect((await without.lists.discoverGenre(query, 1)).items.map(({ title }) => title)).toEqual(['Faro'])
  const withKey = await openLists({ hasKey: true })
  await withKey.lists.discoverGenre(query, 2)
  expect(withKey.discovery.discoverByGenrePage).toHaveBeenCalledWith('series', 9648, {
    region: 'ES',
    page: 2,
  })
  expect(withKey.findLatestAdditions).not.toHaveBeenCalled()
})

test('before the lists are loaded, nothing counts as the user’s own', async () => {
  const { catalog, data } = await openCatalog()
  const discovery = { hasMetadataKey: async () => false } as unknown as DiscoveryApi
  const lists = new HomeLists({ catalog, device: { data, discovery } })
  await vi.waitFor(() => expect(lists.hasKey).toBe(false))
  expect(lists.source).toBeUndefined()
  await catalog.listsChanged()
  expect(lists.source).toBeDefined()
})

import { observable, runInAction } from 'mobx'
import { expect, onTestFinished, test, vi } from 'vitest'
import { newStreamItem } from '../../core/catalog'
import { ManualClock } from '../../core/clock'
import type { TmdbItem } from '../../core/discovery/tmdbItem'
import { memoryPreferences } from '../../core/preferences'
import type { TmdbListName } from '../../device/api'
import { FeaturedTitles } from './FeaturedTitles'
import { type HomeTitle, metadataService, ownTitles } from './HomeLists'

/** A Saturday, in local time. */
const saturday = new Date(2026, 2, 14, 20).getTime()

function open({ count = 6, isOnline = true, preferences = memoryPreferences() } = {}) {
  const network = { isOnline, answers: /./ }
  const titleOf = (name: TmdbListName, id: number) =>
    ({ id: `${id}`, title: `${name} ${id}`, media_type: /Movies/.test(name) ? 'movie' : 'tv' }) as TmdbItem
  const fetchTmdbList = vi.fn(async (name: TmdbListName) =>
    network.isOnline && network.answers.test(name)
      ? { items: Array.from({ length: count }, (_, id) => titleOf(name, id)) }
      : undefined,
  )
  const source = { owner: metadataService, edition: metadataService }
  const clock = new ManualClock(saturday)
  const featured = new FeaturedTitles(
    { source, fetchTmdbList },
    { most: 6, stepMs: 6000, preferences },
    clock,
  )
  return { featured, clock, network, fetchTmdbList }
}

test('moves through the titles and back to the first, and pauses while they are hidden', async () => {
  const { featured, clock } = open({ count: 3 })
  featured.setSeen(true)
  await featured.refresh()
  expect(featured.items).toHaveLength(3)
  const seen = Array.from({ length: 4 }, () => {
    clock.advance(6000)
    return featured.index
  })
  expect(seen).toEqual([1, 2, 0, 1])
  featured.setSeen(false)
  clock.advance(60_000)
  expect(featured.index).toBe(1)
})

test('a home that was opened offline loads its titles when it is shown again', async () => {
  const { featured, network } = open({ isOnline: false })
  await featured.refresh()
  expect(featured).toMatchObject({ isLoading: false, items: [] })
  Object.assign(network, { isOnline: true, answers: /Series/ })
  await featured.refresh()
  const half = featured.items
  await featured.refresh()
  expect(featured.items).toBe(half)
  network.answers = /./
  await featured.refresh()
  expect(new Set(featured.items.map(({ title }) => title.split(' ')[0])).size).toBe(2)
  expect(half).toHaveLength(3)
})

test('after a restart the previous titles are shown, and the first one stays when others arrive', async () => {
  const preferences = memoryPreferences()
  await open({ preferences }).featured.load()
  const { featured } = open({ preferences })
  const before = featured.items
  expect(before).toHaveLength(6)
  await featured.load()
  expect(featured.items[0]).toEqual(before[0])
  expect(featured.items).toHaveLength(6)
  await featured.load()
  expect(open({ preferences, isOnline: false }).featured.items).toEqual(featured.items)
})

test('the current title stays when another copy replaces it, and disappears with its list', async () => {
  const source = { owner: 'Casa', edition: '1' }
  const copies = (...names: [group: string, name: string][]) =>
    names.map(([categoryName, name]) =>
      newStreamItem({ type: 'movie', name, categoryName, url: `http://h/${categoryName}/${name}` }),
    )
  let items = copies(['DE', 'Norte'], ['DE', 'Sur'])
  const fetchTmdbList = async (name: TmdbListName) => ({
    items: /Movies/.test(name) ? ownTitles('movie', items) : [],
  })
  const featured = new FeaturedTitles({ source, fetchTmdbList }, { most: 6, stepMs: 6000 })
  await featured.refresh()
  expect(featured.current?.title).toBe('Norte')
  items = copies(['ES', 'Este'], ['ES', 'Norte'], ['DE', 'Sur'], ['DE', 'Oeste'])
  source.edition = '2'
  await featured.refresh()
  expect(featured.items.map(({ own }) => [own?.name, own?.categoryName])).toEqual([
    ['Norte', 'ES'],
    ['Este', 'ES'],
  ])
  Object.assign(source, { owner: 'Pueblo', edition: '1' })
  items = copies(['ES', 'Sur'], ['ES', 'Norte'])
  await featured.refresh()
  expect(featured.current?.title).toBe('Sur')
})

test('without titles it counts as loading from the end of an import until the new items are known', async () => {
  const source = { owner: 'Casa', edition: '1' }
  const imports = observable({ isImporting: false })
  let items: HomeTitle[] = []
  const featured = new FeaturedTitles(
    { source, fetchTmdbList: async () => ({ items }) },
    { most: 6, stepMs: 6000 },
  )
  onTestFinished(featured.followImports(imports))
  const importList = () => {
    runInAction(() => (imports.isImporting = true))
    runInAction(() => (imports.isImporting = false))
  }
  await featured.refresh()
  expect(featured.isLoading).toBe(false)
  importList()
  source.edition = '2'
  items = ownTitles('movie', [
    newStreamItem({ type: 'movie', name: 'Norte', url: 'http://h/1', categoryName: 'Cine' }),
  ])
  const arrived = featured.refresh()
  expect(featured.isLoading).toBe(true)
  await arrived
  expect(featured).toMatchObject({ isLoading: false, current: { title: 'Norte' } })

  source.edition = '3'
  items = []
  await featured.refresh()
  importList()
  await vi.waitFor(() => expect(featured.isLoading).toBe(false))
})

test('shows other titles when the viewer returns, starting with the first', async () => {
  const { featured, clock } = open({ count: 60 })
  await featured.refresh()
  const before = featured.items
  featured.show(3)
  clock.advance(1000)
  await featured.mixAnew()
  expect(featured.index).toBe(0)
  expect(featured.items).not.toEqual(before)
})

test('uses other lists each day, and keeps the current titles if there is no answer', async () => {
  const { featured, clock, network, fetchTmdbList } = open()
  const asked = () => fetchTmdbList.mock.calls.splice(0).map(([name]) => name)
  await featured.refresh()
  await featured.refresh()
  expect(asked()).toEqual(['topRatedMovies', 'topRatedSeries'])
  clock.advance(2 * 24 * 3_600_000)
  network.isOnline = false
  await featured.refresh()
  expect(featured.items).toHaveLength(6)
  expect(asked()).toEqual(['trendingMoviesWeek', 'trendingSeriesWeek'])
  clock.advance(24 * 3_600_000)
  await featured.refresh()
  expect(asked()).toEqual(['trendingMoviesDay', 'trendingSeriesDay'])
})

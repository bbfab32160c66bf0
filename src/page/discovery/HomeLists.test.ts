import { observable, runInAction } from 'mobx'
import { expect, test, vi } from 'vitest'
import { newStreamItem, type StreamType } from '../../core/catalog'
import { genres } from '../../core/discovery/genres'
import { HomeLists } from './HomeLists'

function openHome(hasKey: boolean) {
  const latest = vi.fn(async (_: number, type: StreamType) =>
    ['ES - Norte (2020) 4K', 'XXX: Norte'].map((name, i) =>
      newStreamItem({
        id: i + 1,
        type,
        name,
        url: `http://h/${i}`,
        categoryName: '',
        logo: 'http://h/p.jpg',
      }),
    ),
  )
  const getDistinctCategories = async (_: number, type: StreamType) =>
    type === 'movie' ? ['ES | DRAMAS', 'VOD 2020'] : ['SERIES TERROR']
  const catalog = observable({ activeProviderId: 1 as number | undefined, edition: '1:1' })
  const discovery = {
    hasMetadataKey: async () => hasKey,
    fetchTmdbList: vi.fn(async () => []),
    loadPlatformNewsDaily: vi.fn(async () => []),
    discoverByGenrePage: vi.fn(async () => ({ items: [], totalPages: 1 })),
  }
  const lists = new HomeLists({
    catalog,
    device: { data: { findLatestAdditions: latest, getDistinctCategories }, discovery },
  })
  return { lists, catalog, latest, discovery }
}

test('without a key the home shows what the list has got last, and asks for it once until there are other items', async () => {
  const { lists, catalog, latest, discovery } = openHome(false)
  const films = await lists.fetchTmdbList('trendingMoviesWeek')
  expect(films).toMatchObject([{ title: 'Norte', media_type: 'movie', poster_path: 'http://h/p.jpg' }])
  expect(films[0]!.own?.url).toBe('http://h/0')
  await lists.fetchTmdbList('airingTodaySeries')
  expect(latest).toHaveBeenCalledTimes(2)
  expect(discovery.fetchTmdbList).not.toHaveBeenCalled()

  const onChange = vi.fn()
  const stop = lists.followOwnList(onChange)
  runInAction(() => (catalog.edition = '1:2'))
  expect(onChange).toHaveBeenCalledOnce()
  await lists.fetchTmdbList('trendingMoviesWeek')
  expect(latest).toHaveBeenCalledTimes(4)
  stop()
})

test('a genre is what the service knows, and without a key what stands in groups of that name', async () => {
  const drama = genres.find(({ name }) => name === 'Drama')!
  const query = { genre: drama, kind: 'series', region: 'ES' } as const
  const without = openHome(false)
  const { items } = await without.lists.discoverGenre(query, 1)
  expect(items.map(({ title }) => title)).toEqual(['Norte'])
  expect(without.latest).toHaveBeenCalledWith(1, 'series', expect.any(Number), ['drama'])
  expect((await without.lists.ownGenres()).map(({ name }) => name)).toEqual(['Drama', 'Terror'])
  const withKey = openHome(true)
  await withKey.lists.discoverGenre(query, 2)
  expect(withKey.discovery.discoverByGenrePage).toHaveBeenCalledWith('series', 18, { region: 'ES', page: 2 })
  expect(withKey.latest).not.toHaveBeenCalled()
})

test('with a key the list is not asked, whatever happens to it', async () => {
  const { lists, catalog, latest } = openHome(true)
  await lists.fetchTmdbList('trendingMoviesWeek')
  const onChange = vi.fn()
  lists.followOwnList(onChange)
  runInAction(() => (catalog.edition = '1:2'))
  expect([latest.mock.calls, onChange.mock.calls]).toEqual([[], []])
})

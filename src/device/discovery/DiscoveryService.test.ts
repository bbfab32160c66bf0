import { expect, test, vi } from 'vitest'
import { startDiscovery } from './discovery.fixture'

const minutes = (count: number) => count * 60_000

test('requests each list in its own way, and only once in half an hour', async () => {
  const { discovery, asked, clock } = await startDiscovery({ locale: 'es-MX' })
  const [week, again, top] = await Promise.all([
    discovery.fetchTmdbList('trendingMoviesWeek'),
    discovery.fetchTmdbList('trendingMoviesWeek'),
    discovery.fetchTmdbList('topRatedSeries'),
  ])
  expect(week[0]).toMatchObject({ id: '5001', media_type: 'movie', title: 'La luz de Ártica' })
  expect(again).toEqual(week)
  expect(top[0]!.media_type).toBe('tv')
  await discovery.discoverByGenrePage('movie', 28, { page: 2 })
  await discovery.discoverByGenrePage('series', 10759, { region: 'ES' })
  expect(asked().sort()).toEqual([
    '/discover/movie?KEY&language=es-MX&page=2&with_genres=28&region=MX&sort_by=popularity.desc&vote_count.gte=100',
    '/discover/tv?KEY&language=es-MX&page=1&with_genres=10759&watch_region=ES&sort_by=popularity.desc&vote_count.gte=50',
    '/trending/movie/week?KEY&language=es-MX&page=1',
    '/tv/top_rated?KEY&language=es-MX&page=1&region=MX',
  ])
  clock.advance(minutes(29))
  await discovery.fetchTmdbList('trendingMoviesWeek')
  expect(asked()).toEqual([])
  clock.advance(minutes(2))
  await discovery.fetchTmdbList('trendingMoviesWeek')
  expect(asked()).toHaveLength(1)
})

test('requests a list again if it could not be loaded, but not if it was empty', async () => {
  const { discovery, world, asked } = await startDiscovery()
  world.spoil('/trending', { hangUp: true, times: 1 })
  world.spoil('/upcoming', { body: '{"results":[]}' })
  expect(await discovery.fetchTmdbList('trendingSeriesDay')).toEqual([])
  expect(await discovery.fetchTmdbList('trendingSeriesDay')).not.toEqual([])
  await discovery.fetchTmdbList('upcomingMovies')
  await discovery.fetchTmdbList('upcomingMovies')
  expect(asked()).toHaveLength(3)
  world.spoil('/discover', { status: 500, times: 1 })
  expect(await discovery.discoverByGenrePage('movie', 28)).toEqual({ items: [], totalPages: 0 })
  expect(await discovery.discoverByGenrePage('movie', 28)).toMatchObject({ totalPages: 5 })
})

test('caches details, and requests unknown titles again', async () => {
  const { discovery, asked } = await startDiscovery()
  expect(await discovery.fetchTmdbDetails('series', 5019)).toMatchObject({
    title: 'Puerto Ceniza',
    seasonCount: 2,
  })
  await discovery.fetchTmdbDetails('series', 5019)
  expect(asked()).toEqual(['/tv/5019?KEY&language=es-ES'])
  expect(await discovery.fetchTmdbDetails('movie', 9)).toBeNull()
  await discovery.fetchTmdbDetails('movie', 9)
  expect(asked()).toHaveLength(2)
  await expect(discovery.fetchTmdbDetails('movie', '5001/../5002' as never)).rejects.toThrow('Invalid id')
})

test('a synopsis that is missing in the device’s language comes in English', async () => {
  const { discovery, world, asked } = await startDiscovery()
  world.spoil('/movie/5001?', { body: '{"overview":" "}', times: 1 })
  expect(await discovery.movieOverviewForTmdbId(5001)).toMatch(/^[A-Z].+ the /)
  expect(asked()).toEqual(['/movie/5001?KEY&language=es-ES', '/movie/5001?KEY&language=en-US'])
})

test('prefers a trailer to other videos, and caches for ten minutes that there is none', async () => {
  const { discovery, world, asked, clock } = await startDiscovery()
  const videos = [
    { site: 'Vimeo', type: 'Trailer', key: 'v' },
    { site: 'YouTube', type: 'Teaser', key: 'teaser' },
    { site: 'YouTube', type: 'Trailer', key: null },
  ]
  const answer = (results: unknown[]) =>
    world.spoil('/videos', { body: JSON.stringify({ results }), times: 1 })
  answer([...videos, { site: 'YouTube', type: 'Trailer', key: 'trailer' }])
  expect(await discovery.fetchTrailerKey('movie', 1)).toBe('trailer')
  answer(videos)
  expect(await discovery.fetchTrailerKey('series', 1)).toBe('teaser')
  world.spoil('/videos', { hangUp: true, times: 1 })
  expect(await discovery.fetchTrailerKey('movie', 5001)).toBeNull()
  clock.advance(minutes(9))
  expect(await discovery.fetchTrailerKey('movie', 5001)).toBeNull()
  expect(asked()).toEqual(['/movie/1/videos?KEY', '/tv/1/videos?KEY', '/movie/5001/videos?KEY'])
  clock.advance(minutes(2))
  expect(await discovery.fetchTrailerKey('movie', 5001)).toBe('prueba_5001')
})

test('related titles that could not be loaded aren’t requested again for half an hour', async () => {
  const { discovery, world, asked, clock } = await startDiscovery()
  world.spoil('/recommendations', { status: 503, times: 1 })
  expect(await discovery.fetchSimilarTitles('movie', 5001)).toEqual([])
  expect(await discovery.fetchSimilarTitles('movie', 5001)).toEqual([])
  expect(asked()).toHaveLength(1)
  clock.advance(minutes(31))
  expect(await discovery.fetchSimilarTitles('movie', 5001)).not.toEqual([])
})

test('a search finds films, then series; it fails without an answer, and a refusal only affects its half', async () => {
  const { discovery, world, asked } = await startDiscovery()
  const titles = async (text: string) => (await discovery.searchTmdbTitles(text)).map(({ title }) => title)
  expect(await titles('puerto (2019) 1080p')).toEqual(['Puerto Ceniza'])
  expect(asked()).toContain('/search/tv?KEY&language=es-ES&query=puerto&page=1')
  expect(await titles('puerto 2049')).toEqual([])
  expect(await titles('puerto 2019')).toEqual(['Puerto Ceniza'])
  world.spoil('/search/tv', { hangUp: true, times: 1 })
  await expect(titles('la')).rejects.toThrow()
  world.spoil('/search/', { status: 503, times: 2 })
  await expect(titles('luz')).rejects.toThrow()
  world.spoil('/search/tv', { status: 500, times: 1 })
  const films = await titles('la')
  expect(films).toContain('La luz de Ártica')
  // The refused request, for series, is sent again.
  expect((await titles('la')).length).toBeGreaterThan(films.length)
  expect(await titles(' ')).toEqual([])
})

test('returns offers for the region, and logos of the services', async () => {
  const { discovery, asked, world } = await startDiscovery({ locale: 'es-MX' })
  const [offers] = await Promise.all([
    discovery.fetchWatchProviders('movie', 5002, ' es '),
    discovery.fetchWatchProviders('movie', 5002, 'ES'),
  ])
  expect(asked()).toEqual(['/movie/5002/watch/providers?KEY'])
  expect(offers.link).toContain('locale=ES')
  expect(offers.providers[0]).toMatchObject({ logoUrl: expect.stringContaining('/t/p/w300/service-') })
  expect((await discovery.fetchWatchProviders('movie', 5002)).link).toContain('locale=MX')
  expect(await discovery.fetchWatchProviders('movie', 9)).toEqual({ providers: [] })
  world.spoil('/5003/watch/providers', { status: 503, times: 1 })
  await expect(discovery.fetchWatchProviders('movie', 5003)).rejects.toThrow()
  expect((await discovery.fetchWatchProviders('movie', 5003)).providers).not.toEqual([])
  world.spoil('/watch/providers/movie', { status: 500, times: 1 })
  expect(await discovery.fetchProviderLogos()).toEqual({})
  expect(await discovery.fetchProviderLogos()).toMatchObject({ 8: expect.stringContaining('service-8.png') })
})

test('without a key, nothing is requested and everything is empty', async () => {
  const { discovery, asked } = await startDiscovery({ hasKey: false })
  expect(await discovery.hasMetadataKey()).toBe(false)
  expect(await discovery.fetchTmdbList('topRatedMovies')).toEqual([])
  expect(await discovery.loadPlatformNewsDaily(8, 'ES')).toEqual([])
  expect(await discovery.searchTmdbTitles('luz')).toEqual([])
  expect(await discovery.fetchProviderLogos()).toEqual({})
  expect(await discovery.fetchTrailerKey('movie', 5001)).toBeNull()
  expect(asked()).toEqual([])
})

test('the log says once that the key was refused', async () => {
  const { discovery, world } = await startDiscovery()
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {})
  world.spoil('/trending', { status: 401 })
  await discovery.fetchTmdbList('trendingMoviesDay')
  await discovery.fetchTmdbList('trendingSeriesDay')
  expect(log.mock.calls).toEqual([[expect.stringContaining('TELVANE_TMDB_KEY')]])
})

test('the log never contains the key', async () => {
  const { discovery, world } = await startDiscovery()
  const log = vi.spyOn(console, 'debug').mockImplementation(() => {})
  world.spoil('/metadata', { body: 'no JSON' })
  await discovery.fetchTmdbList('topRatedMovies')
  await discovery.fetchProviderLogos()
  const texts = log.mock.calls.flat().join('\n')
  log.mockRestore()
  expect(texts).toMatch(/\[TMDB_API\] Error en TmdbService: .+\n\[TmdbService\] fetchProviderLogos error: /)
  expect(texts).not.toContain(world.metadata.key)
})

test('counts each click to a service, even two simultaneous ones', async () => {
  const { discovery, preferences } = await startDiscovery()
  const click = {
    kind: 'movie',
    source: 'tv_donde_ver_provider',
    url: ' ',
    title: 'Norte',
    tmdbId: 7,
  } as const
  await Promise.all([
    discovery.countProviderClick(8, 'Old'),
    discovery.countProviderClick(8, 'New'),
    ...Array.from({ length: 81 }, (_, i) => discovery.recordAttributionEvent({ ...click, tmdbId: i })),
  ])
  await discovery.recordAttributionEvent({ ...click, url: 'http://a', provider: ' New ', offers: ['ads'] })
  const stored = (name: string) => JSON.parse(preferences.get(`telvane.attribution.${name}.v1`) as string)
  expect(stored('provider_clicks')).toEqual({ 8: 2, name_8: 'New' })
  expect(stored('events')).toHaveLength(80)
  expect(Object.entries(stored('events')[0])).toEqual([
    ['ts', '2026-03-14T20:30:00.000'],
    ['source', 'tv_donde_ver_provider'],
    ['title', 'Norte'],
    ['movie', true],
    ['tmdbId', 7],
    ['provider', 'New'],
    ['offers', ['ads']],
    ['url', 'http://a'],
  ])
  expect(stored('events')[1]).not.toHaveProperty('url')
  await preferences.set('telvane.attribution.events.v1', '{"odd":1}')
  await discovery.recordAttributionEvent(click)
  expect(stored('events')).toEqual({ odd: 1 })
})

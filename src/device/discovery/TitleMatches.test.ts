/*
 * Follows a lookup from an item's name to a stored match, through the whole service. `asked` lists
 * the requests since its last call. `spoil` replaces the responses to addresses containing a text,
 * and returns a function that restores them. Most tests tell by the id found, or by the number of
 * requests, which path the lookup took.
 */
import { expect, test } from 'vitest'
import { startDiscovery, titleItem } from './discovery.fixture'

const days = (count: number) => count * 86_400_000

test('finds a title once for everyone who asks, and still knows it after the next import, a move and a restart', async () => {
  const { discovery, asked, rows, startAgain } = await startDiscovery()
  const url = 'http://faro.example/movie/@7:user/@7:password/12.mkv'
  const film = titleItem('ES HD - NF - Kilómetro 404 (2022) [ESP] 1080p', { url })
  const [match, same] = await Promise.all([discovery.findTmdbMatch(film), discovery.findTmdbMatch(film)])
  expect(match).toMatchObject({ tmdbId: 5003, extras: { tmdb_movie_id: '5003' } })
  expect(same).toEqual(match)
  expect(rows.get(7)).toEqual(match!.extras)
  // One request for two simultaneous lookups. Labels, quality and language are gone from the
  // query, and the year has its own parameter.
  expect(asked()).toEqual(['/search/movie?KEY&query=Kil%C3%B3metro%20404&language=es-ES&year=2022'])
  // A new import gives the item another row id, and here the server has moved as well. The match
  // is found again only if the key depends on neither.
  const imported = { ...film, id: 8, url: url.replace('faro.example', 'nuevo-faro.example:8080') }
  expect(await discovery.findTmdbMatch(imported)).toEqual(match)
  expect(rows.get(8)).toEqual(match!.extras)
  // The restarted service reads the matches from the file, so they have to be on disk first.
  await discovery.stop()
  expect(await startAgain().findTmdbMatch(imported)).toEqual(match)
  // Covers the lookup after the import as well as the one after the restart: neither may search.
  expect(asked()).toEqual([])
})

test('searches again if a match is old, or was found under another name', async () => {
  const { discovery, clock } = await startDiscovery()
  const series = titleItem('Puerto Ceniza - S01', { type: 'series' })
  const match = await discovery.findTmdbMatch(series)
  expect(match).toMatchObject({ tmdbId: 5019 })
  // Same address and kind, so the key is the same and a match is already stored under it. It must
  // not be used, as it belongs to the other name.
  expect(await discovery.findTmdbMatch({ ...series, name: 'Archivo Lira' })).toMatchObject({ tmdbId: 5024 })
  // The item now brings its own first match, with the right name but 91 days old. The stored one
  // belongs to "Archivo Lira", so neither can be used and the new time stamp proves a fresh
  // search.
  clock.advance(days(91))
  const renewed = await discovery.findTmdbMatch({
    ...series,
    additionalInfoJson: JSON.stringify(match!.extras),
  })
  expect(renewed!.tmdbId).toBe(5019)
  expect(Date.parse(renewed!.extras.tmdb_tv_cached_at!)).toBe(clock.now())
})

test.each([
  ['movie', 'Mars: Final Days', 'Mars: Final Days'],
  ['series', 'Star Trail: Pilar - S02', 'Star Trail: Pilar'],
] as const)(
  'a %s whose name begins like a label is found by its whole name: %s',
  async (type, name, title) => {
    const { discovery, world, asked } = await startDiscovery()
    // The service calls a film's name `title` and a series' name `name`.
    const record = type === 'movie' ? { id: 1, title } : { id: 1, name: title }
    world.spoil(`query=${encodeURIComponent(title)}&`, { body: JSON.stringify({ results: [record] }) })
    const lastWord = encodeURIComponent(title.split(': ')[1]!)
    // A lookup that took "Mars" for a label would search for "Final Days" and get id 2. The "&"
    // ends the query, so this response doesn't apply to the whole name.
    world.spoil(`query=${lastWord}&`, {
      body: JSON.stringify({ results: [{ id: 2, title: title.split(': ')[1], name: title.split(': ')[1] }] }),
    })
    expect(await discovery.findTmdbMatch(titleItem(name, { type }))).toMatchObject({ tmdbId: 1 })
    // The whole name has to be tried first, not merely at some point.
    expect(asked()).toHaveLength(1)
  },
)

test('a service’s name in front of a title isn’t taken for the title', async () => {
  const { discovery, world } = await startDiscovery()
  // Without a closing "&" this applies to any query that begins with "HBO", and offers an entry
  // whose name fits the label exactly.
  world.spoil('query=HBO', { body: '{"results":[{"id":1,"name":"HBO Max"}]}' })
  const series = titleItem('HBO Max | Puerto Ceniza', { type: 'series' })
  expect(await discovery.findTmdbMatch(series)).toMatchObject({ tmdbId: 5019 })
})

test('widens the search until something is found', async () => {
  const { discovery, world, asked } = await startDiscovery()
  world.spoil('language=es-ES', { body: '{"results":[]}' })
  world.spoil('language=en-US', {
    body: '{"results":[{"id":9,"title":"City of the long night","release_date":"2019-01-01"}]}',
  })
  // Accepted although the entry's title has an extra "the".
  expect(await discovery.findTmdbMatch(titleItem('City of long night (2019)'))).toMatchObject({ tmdbId: 9 })
  // First the year is dropped, then the language changes and the year returns. The third search
  // finds something, so no fourth follows.
  expect(asked()).toEqual([
    '/search/movie?KEY&query=City%20of%20long%20night&language=es-ES&year=2019',
    '/search/movie?KEY&query=City%20of%20long%20night&language=es-ES',
    '/search/movie?KEY&query=City%20of%20long%20night&language=en-US&year=2019',
  ])
})

test('rejects a bad match, and repeats a search that had no answer', async () => {
  const { discovery, world } = await startDiscovery()
  // Shares just "Norte" with the name looked for, which isn't enough.
  const answerOddly = world.spoil('/search', { body: '{"results":[{"id":9,"title":"Norte y sur"}]}' })
  expect(await discovery.findTmdbMatch(titleItem('Norte rojo'))).toBeNull()
  answerOddly()
  const goOnline = world.spoil('/search', { hangUp: true })
  expect(await discovery.findTmdbMatch(titleItem('Niebla sur'))).toBeNull()
  goOnline()
  // Finds the title only if the failed request wasn't cached as "nothing found".
  expect(await discovery.findTmdbMatch(titleItem('Niebla sur'))).toMatchObject({ tmdbId: 5012 })
})

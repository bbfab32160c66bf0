/*
 * Checks how `TitleMetadata` fills in, falls back and drops stale answers. Each test gets its own
 * `discovery` from `startDiscovery`, replaces single answers with `world.spoil` where needed, and
 * reads the requests made through `asked`. Some tests deliberately don't await `show`, because the
 * provider's data must be readable before any response.
 */
import { when } from 'mobx'
import { expect, test } from 'vitest'
import { ManualClock } from '../../core/clock'
import { startDiscovery, titleItem } from '../../device/discovery/discovery.fixture'
import { TitleMetadata } from './TitleMetadata'

const emptyList = { body: '{"results":[]}' }

test('a film’s details load step by step, and its id is looked up once for all pages with the item', async () => {
  const { discovery, asked } = await startDiscovery()
  const item = titleItem('ES: Kilómetro 404 (2022)')
  const metadata = new TitleMetadata(discovery)
  const shown = metadata.show({ item }, { related: 'similar' })
  expect(metadata.isLoading).toBe(true)
  await when(() => metadata.details !== undefined)
  // `load` requests related titles only after `loadTexts` has finished, so none can be here right
  // after the details were applied.
  expect(metadata.related).toEqual([])
  await shown
  expect(metadata).toMatchObject({
    tmdbId: 5003,
    isLoading: false,
    year: '2022',
    trailerKey: 'prueba_5003',
    posterUrl: expect.stringContaining('/t/p/w780/'),
    overview: expect.stringMatching(/./),
  })
  expect(metadata.rating).toMatch(/^\d\.\d$/)
  expect(metadata.related.length).toBeGreaterThan(3)

  // Called to empty the record: the last expectation compares only the requests made after this
  // point.
  asked()
  const nextPage = new TitleMetadata(discovery)
  await nextPage.show({ item })
  expect(nextPage.details).toEqual(metadata.details)
  await nextPage.show({ item })
  expect(asked()).toEqual([])
})

test("the provider's own descriptions fill the gaps", async () => {
  const { discovery, world } = await startDiscovery()
  const extras = {
    plot: ' Una isla. ',
    season_count: '3',
    episodes: '0',
    releaseDate: '2018-05-01',
    xtream_rating: '6',
  }
  // What the getters make of the extras: the plot is trimmed, the year is cut from `releaseDate`,
  // and an episode count of 0 counts as unknown.
  const own = { overview: 'Una isla.', year: '2018', rating: '6', seasonCount: 3, episodeCount: undefined }
  const item = titleItem('Xyzzy', { type: 'series', additionalInfoJson: JSON.stringify(extras) })
  const metadata = new TitleMetadata(discovery)
  const shown = metadata.show({ item })
  expect(metadata).toMatchObject({ ...own, isLoading: true })
  await shown
  expect(metadata).toMatchObject({ ...own, isLoading: false, details: undefined })

  world.spoil('/tv/5019?', {
    body: '{"overview":" ","number_of_seasons":0,"vote_average":7,"first_air_date":""}',
  })
  // The new url gives the item another key; with the same key `show` would return at once. The
  // service's 0 seasons then replaces the provider's 3, because `??` skips only null and
  // undefined, while the blank overview and date leave the provider's values in place.
  await metadata.show({ item: { ...item, url: 'http://a/2' }, tmdbId: 5019 })
  expect(metadata).toMatchObject({ ...own, seasonCount: 0, rating: '7' })
})

// A vote of 0 counts as missing, so the second row falls through to 3.5 out of five, doubled to 7.
// The year must start with 19 or 20, which rules out "0000".
test.each([
  [{ xtream_rating: '6.826', year: '2018' }, '6.8', '2018'],
  [{ xtream_rating: '0', rating_5based: '3.5', release_date: '1999-01-02' }, '7', '1999'],
  [{ rating: 'N/A', year: 'N/A' }, undefined, undefined],
  [{ rating: '0', vote_average: '8,25', year: '0000' }, '8.3', undefined],
])('reads the vote and year from the provider’s %j, or shows none', async (extras, rating, year) => {
  const metadata = new TitleMetadata((await startDiscovery()).discovery)
  void metadata.show({ item: titleItem('Xyzzy', { additionalInfoJson: JSON.stringify(extras) }) })
  expect([metadata.rating, metadata.year]).toEqual([rating, year])
})

test('shows a year that is only in the name', async () => {
  const metadata = new TitleMetadata((await startDiscovery()).discovery)
  void metadata.show({ item: titleItem('ES - Xyzzy (2018) 4K') })
  expect(metadata.year).toBe('2018')
})

test('drops a late answer for the previous title, and requests nothing for one that is only passed over', async () => {
  const { discovery, world, asked } = await startDiscovery()
  const clock = new ManualClock()
  const metadata = new TitleMetadata(discovery, clock)
  // The manual clock stands still until `advance`, so this title is replaced during its 200 ms
  // rest and wakes up unwanted.
  const passed = metadata.show({ kind: 'movie', tmdbId: 5001 }, { restMs: 200 })
  world.spoil('/movie/5002?', { delayMs: 50 })
  const late = metadata.show({ kind: 'movie', tmdbId: 5002 })
  clock.advance(500)
  await metadata.show({ kind: 'series', tmdbId: 5019 })
  await Promise.all([passed, late])
  expect(metadata.details?.title).toBe('Puerto Ceniza')
  expect(asked().filter(address => address.includes('5001'))).toEqual([])

  // `show` has already cleared the previous details, and after `close` the pending answer is no
  // longer applied.
  const closed = metadata.show({ kind: 'movie', tmdbId: 5003 })
  metadata.close()
  await closed
  expect(metadata.details).toBeUndefined()
})

test.each([
  ['similar', []],
  ['orSameGenre', ['/discover/movie']],
  ['orTrending', ['/trending/movie/week']],
] as const)('without related titles, "%s" asks %j', async (related, lists) => {
  const { discovery, world, asked } = await startDiscovery()
  world.spoil('/recommendations', emptyList)
  const metadata = new TitleMetadata(discovery)
  await metadata.show({ kind: 'movie', tmdbId: 5001 }, { related })
  // Requests about the film itself, recommendations included, are filtered out below, which leaves
  // just the fallback list.
  const paths = asked().map(address => address.split('?')[0]!)
  expect(paths.filter(path => !path.startsWith('/movie/5001'))).toEqual(lists)
  expect(metadata.related.length > 0).toBe(lists.length > 0)
  expect(metadata.related.map(({ id }) => id)).not.toContain('5001')
  expect(metadata.isLoadingRelated).toBe(false)
})

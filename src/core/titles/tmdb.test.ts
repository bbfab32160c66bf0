import { expect, test } from 'vitest'
import { cachedTmdbId, scoreTmdbCandidate, tmdbMatchExtras } from './tmdbMatch'
import {
  cleanTitleForTmdbSearch,
  seriesTitleWithoutSubtitle,
  stripTitleSubtitle,
  tmdbTitleAndYear,
  tmdbTitleCandidates,
} from './tmdbQuery'

const item = (name: string, extras: object | null = null) => ({
  name,
  additionalInfoJson: extras && JSON.stringify(extras),
})

test.each([
  ['ES HD - NF - Title (2019) [ESP] S01E02 1080p.mkv', 'Title'],
  ['MX: Netflix | El Reino T2 Latino', 'El Reino'],
  ['4K - NF - Dark', 'Dark'],
  ['EN | FR | La Haine', 'La Haine'],
  ['Mars: Final Days', 'Final Days'],
  ['Amélie (2001) [N] HDR 2160p Vose', 'Amélie'],
  ['Reinos - Temporada 1', 'Reinos'],
  ['HDMI Story', 'HDMI Story'],
  ['Película 2012', 'Película 2012'],
  ['NF -', 'NF'],
  [' 1080p ', '1080p'],
])('"%s" is searched as "%s"', (name, query) => expect(cleanTitleForTmdbSearch(name)).toBe(query))

test('an item is looked for with and without year and subtitle', () => {
  const named = (title: string) => [{ title, year: 2019 }, { title }]
  expect(tmdbTitleCandidates(item('Northern Lights: The Return (2019)'))).toEqual([
    ...named('Northern Lights: The Return'),
    ...named('Northern Lights'),
  ])
  expect(tmdbTitleCandidates(item('NORTE', { tmdb_title: 'Norte', title: ' ' }))).toEqual([
    { title: 'Norte' },
  ])
  expect([stripTitleSubtitle('Up: Story'), stripTitleSubtitle('Lights | Dos')]).toEqual([
    'Up: Story',
    'Lights',
  ])
  expect(seriesTitleWithoutSubtitle('Lights | Dos')).toBe('Lights | Dos')
})

test.each([
  ['Dark (2017)', undefined, { title: 'Dark' }],
  ['1917 (2019)', undefined, { title: '1917', year: 2019 }],
  ['x', { tmdb_title: '2012' }, { title: '2012' }],
])('title and year of "%s"', (name, extras, expected) => {
  expect(tmdbTitleAndYear(item(name, extras))).toEqual(expected)
})

test('a search result scores by its names and its year, a little by its fame', () => {
  const score = (result: object, year?: number) =>
    scoreTmdbCandidate({ names: ['El Norte', 'The North'], ...result }, { title: 'el norte', year })
  expect(score({})).toBe(100)
  expect([2020, 2019, 2018, 2015, undefined].map(year => score({ year }, 2020))).toEqual([
    140, 118, 108, 80, 92,
  ])
  expect(score({ popularity: 1000, votes: 20_000 })).toBe(110)
  expect(score({ names: ['Norte', ''] })).toBe(50)
})

test('a found id is kept for 90 days, and no longer than the item keeps its name', () => {
  const now = Date.parse('2026-03-14T20:30:00Z')
  const extras = tmdbMatchExtras(item('ES: Dark - S01'), 'series', 70523, now)!
  expect(extras).toEqual({
    tmdb_tv_id: '70523',
    tmdb_tv_query_norm: 'dark',
    tmdb_tv_cached_at: '2026-03-14T20:30:00.000Z',
  })
  const days = (count: number) => now + count * 86_400_000
  const known = item('EN: Dark - S02', extras)
  expect(cachedTmdbId(known, 'series', days(90))).toBe(70523)
  expect(cachedTmdbId(known, 'series', days(91))).toBeUndefined()
  expect(cachedTmdbId(known, 'movie', now)).toBeUndefined()
  expect(cachedTmdbId({ ...known, name: 'Lost' }, 'series', now)).toBeUndefined()
  expect(tmdbMatchExtras(known, 'series', 70523, days(80))).toBeUndefined()
  expect(tmdbMatchExtras(known, 'series', 1, now)).toMatchObject({ tmdb_tv_id: '1' })
})

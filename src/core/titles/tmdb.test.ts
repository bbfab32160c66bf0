import { expect, test } from 'vitest'
import { readName } from './readName'
import {
  bestTmdbResult,
  cachedTmdbId,
  scoreTmdbCandidate,
  type TmdbSearchResult,
  tmdbMatchExtras,
} from './tmdbMatch'
import { titlesToLookFor, tmdbQueries } from './tmdbQuery'

const item = (name: string, extras: object | null = null) => ({
  name,
  additionalInfoJson: extras && JSON.stringify(extras),
})

test('widens the search for a title step by step', () => {
  const [reading] = titlesToLookFor(item('ES - Northern Lights: The Long Return (2019) 4K'))
  const [title, year] = ['Northern Lights: The Long Return', 2019]
  expect(tmdbQueries(reading!)).toEqual([
    { title, year },
    { title },
    { title, year, language: 'en-US' },
    { title, year, language: 'es-MX' },
    { title: 'Northern Lights', year },
    { title: 'The Long Return', year },
    { title: 'Northern Lights: The', year },
  ])
  expect(tmdbQueries(titlesToLookFor(item('Verano 1993'))[0]!).slice(0, 2)).toEqual([
    { title: 'Verano', year: 1993 },
    { title: 'Verano 1993' },
  ])
  const known = item('NORTE', { tmdb_title: 'Norte', title: ' ', release_date: '2019-05-01' })
  expect(titlesToLookFor(known)).toMatchObject([
    { title: 'Norte', year: 2019 },
    { title: 'NORTE', year: 2019 },
  ])
})

test('chooses the result that a name means, the most famous if there are several, or none', () => {
  const best = (name: string, ...results: TmdbSearchResult[]) =>
    results.indexOf(bestTmdbResult(readName(name), results)!)
  const [old, remake] = [
    { names: ['Dune'], year: 1984 },
    { names: ['Dune'], year: 2021, votes: 9000 },
  ]
  const sequel = { names: ['Dune: Parte dos', 'Dune: Part Two'], year: 2024, votes: 20_000 }
  expect(best('Dune (1984)', sequel, remake, old)).toBe(2)
  expect(best('Dune', sequel, old, remake)).toBe(2)
  expect(best('Dune II', sequel, old, remake)).toBe(0)
  expect(best('Dune (2000)', sequel, old, remake)).toBe(-1)
})

test('scores a search result by its names and its year, and a little by its fame', () => {
  const score = (result: object, year?: number) =>
    scoreTmdbCandidate({ names: ['El Norte', 'The North'], ...result }, { title: 'el norte', year })
  expect(score({})).toBe(100)
  expect([2020, 2019, 2018, 2015, undefined].map(year => score({ year }, 2020))).toEqual([
    140, 118, 108, 80, 92,
  ])
  expect(score({ popularity: 1000, votes: 20_000 })).toBe(110)
  expect(score({ names: ['Norte', ''] })).toBe(50)
})

test('a found id is valid for 90 days, and only while the item keeps its name', () => {
  const now = Date.parse('2026-03-14T20:30:00Z')
  const extras = tmdbMatchExtras(item('ES: Dark - S01'), 'series', 70523, now)!
  expect(extras).toEqual({
    tmdb_tv_id: '70523',
    tmdb_tv_query_norm: 'dark@',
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

/*
 * Runs `TmdbSearch` against a metadata service in memory and checks which title each way of
 * writing a name leads to. The service answers from `wellKnownTitles` and uses a title's position
 * in that list as its id, so a found id leads straight back to the expected title. Each test
 * creates its own search and cache, so no answers carry over from one test to another.
 */
import { expect, test } from 'vitest'
import { ManualClock } from '../../core/clock'
import { readName } from '../../core/titles/readName'
import {
  looseNames,
  type WellKnownTitle,
  waysWithoutYear,
  waysWithYear,
  wellKnownTitles,
  withoutAccents,
} from '../../core/titles/wellKnown.fixture'
import { KeptAnswers } from './KeptAnswers'
import type { TmdbClient } from './TmdbClient'
import { TmdbSearch } from './TmdbSearch'

/**
 * Reduces a text to lower-case words separated by single spaces: "Spider-Man: Far" becomes "spider
 * man far". Queries and known names both go through this, so punctuation and case never decide a
 * match.
 */
const folded = (text: string) =>
  withoutAccents(text)
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()

/** Finds "spiderman" in "spider man". */
const isJoined = (known: string, word: string) =>
  word.length > 1 && known.replaceAll(' ', '').startsWith(word)

/** A metadata service that finds titles by any of their names, and returns the name in the language of the request. */
const service = {
  language: 'es-ES',
  // Ignores the timeout that the search passes as a third argument.
  async get(path: string, parameters: Record<string, string>) {
    const kind = path === '/search/movie' ? 'movie' : 'series'
    // Films and series send the year under different parameter names. Without either, this is NaN,
    // which is falsy, so `isFound` accepts titles of any year.
    const year = Number(parameters.year ?? parameters.first_air_date_year)
    const words = folded(parameters.query!).split(' ')
    // All words of the query must occur in one and the same name; words spread over two names of a
    // title don't count.
    const isFound = (title: WellKnownTitle) =>
      title.kind === kind &&
      (!year || title.year === year) &&
      [...title.names, title.english].some(name => {
        const known = folded(name)
        return words.every(word => known.split(' ').includes(word) || isJoined(known, word))
      })
    const results = wellKnownTitles.flatMap((title, id) => {
      const name = parameters.language === 'en-US' ? title.english : title.names[0]
      const date = `${title.year}-05-01`
      return isFound(title)
        ? [
            {
              id,
              title: name,
              name,
              original_title: title.names[1],
              original_name: title.names[1],
              release_date: date,
              first_air_date: date,
            },
          ]
        : []
    })
    return { results }
  },
} as unknown as TmdbClient

test('recognises the best-known titles by their names in lists, and confuses none', async () => {
  const search = new TmdbSearch(service, new KeptAnswers(new ManualClock()))
  const wrong: string[] = []
  const missed: string[] = []
  for (const [id, title] of wellKnownTitles.entries()) {
    for (const write of [
      ...waysWithYear,
      ({ english, year }: WellKnownTitle) => `EN| ${english} (${year})`,
    ]) {
      const name = write(title)
      const found = await search.findId(title.kind, readName(name))
      // Compares with undefined because 0 is a valid id here, that of the first title.
      if (found === undefined) missed.push(name)
      else if (found !== id) wrong.push(`${name} is taken for ${wellKnownTitles[found]!.names[0]}`)
    }
  }
  expect(wrong).toEqual([])
  // A single wrong title fails the test, but fewer than 1% of the names may be missed. The 1 added
  // to the divisor is for the English spelling, which is tried in addition to `waysWithYear`.
  expect(
    missed.length / wellKnownTitles.length / (waysWithYear.length + 1),
    `not found: ${missed}`,
  ).toBeLessThan(0.01)
})

test('also recognises names that differ from the service’s', async () => {
  const search = new TmdbSearch(service, new KeptAnswers(new ManualClock()))
  const missed: string[] = []
  for (const { name, title } of looseNames) {
    const found = await search.findId('movie', readName(name))
    // Compares by identity, so `looseNames` must refer to the very objects in `wellKnownTitles`.
    if (found === undefined) missed.push(name)
    else expect(wellKnownTitles[found], name).toBe(title)
  }
  expect(missed).toEqual([])
})

test('a name without a year is never taken for a sequel', async () => {
  const search = new TmdbSearch(service, new KeptAnswers(new ManualClock()))
  // Picks series of films by their first name, alone or with one more word: "Rocky" and "Rocky II"
  // both match.
  const numbered = wellKnownTitles.filter(({ names: [name] }) =>
    /^(?:Toy Story|Rocky|Iron Man|Shrek|Spider-Man)( \w+)?$/.test(name!),
  )
  for (const title of numbered) {
    for (const write of waysWithoutYear) {
      const found = await search.findId(title.kind, readName(write(title)))
      // A name that isn't found fails here too, because looking up undefined in the list gives
      // undefined.
      expect(wellKnownTitles[found!], write(title)).toBe(title)
    }
  }
})

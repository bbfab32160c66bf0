/*
 * Checks both ways of merging films and series: by seeded coin tosses in `mixTitles` and by strict
 * alternation in `interleaveFound`. Titles such as "m1" show their list and their place in it.
 */
import { expect, test } from 'vitest'
import { seededRandom } from '../random'
import { interleaveFound, mixTitles } from './mixTitles'

const numbered = (kind: string, count: number) => Array.from({ length: count }, (_, i) => `${kind}${i + 1}`)

// The last number is the smaller of `most` and half of all titles, rounded down: three films give
// 1.
test.each([
  ['20 and 20', 20, 20, 10, 10],
  ['only films', 20, 0, 10, 10],
  ['a short list, of which half is shown', 10, 0, 6, 5],
  ['two and two', 2, 2, 6, 2],
  ['three films', 3, 0, 10, 1],
  ['nothing', 0, 0, 10, 0],
])('%s', (_, movies, series, most, count) => {
  // The seed may change which titles are picked, but not how many.
  for (const seed of [1, 2, 3]) {
    const mixed = mixTitles(numbered('m', movies), numbered('s', series), most, seededRandom(seed))
    expect(mixed).toHaveLength(count)
    // Each list keeps its order, and no title appears twice.
    for (const kind of ['m', 's']) {
      const own = mixed.filter(title => title.startsWith(kind))
      expect(own).toEqual(numbered(kind, own.length))
    }
  }
})

// Missing partners are dropped before the cut to six, so one series among ten films leaves room
// for five films.
test.each([
  [10, 1, 'mtmmmm'],
  [0, 8, 'tttttt'],
  [3, 3, 'mtmtmt'],
  [1, 1, 'mt'],
])('from %i films and %i series, a search shows %s', (movies, series, kinds) => {
  const found = [
    ...numbered('m', movies).map(title => ({ title, media_type: 'movie' })),
    ...numbered('t', series).map(title => ({ title, media_type: 'tv' })),
  ]
  expect(
    interleaveFound(found)
      .map(({ title }) => title[0])
      .join(''),
  ).toBe(kinds)
})

import { expect, test } from 'vitest'
import { nextEpisodePlace, seasonNumberOf } from './episodes'

const season = (count: number) => Array.from({ length: count }) as never
const seasons = { 'Temporada 10': season(1), '1': season(2), 'Temporada 2': season(0), Especiales: season(2) }

test.each([
  ['the season goes on', '1', 0, ['1', 1]],
  ['a season without episodes is passed over', '1', 1, ['Temporada 10', 0]],
  ['specials are a season of their own', 'Especiales', 0, ['Especiales', 1]],
  ['no season comes after the specials', 'Especiales', 1, undefined],
  ['after the very last there is none, for nothing leads into the specials', 'Temporada 10', 0, undefined],
  ['a season that is not there leads to the first', '7', 0, ['1', 0]],
])('%s', (_, seasonKey, index, expected) => {
  const next = nextEpisodePlace({ seasons, seasonKey, index })
  expect(next && [next.seasonKey, next.index]).toEqual(expected)
})

test('only a plain number counts as the number of a season', () => {
  expect(['2', ' 03 ', 'Temporada 2', ''].map(seasonNumberOf)).toEqual([2, 3, 0, 0])
})

import { expect, test } from 'vitest'
import { nextEpisodePlace, seasonNumberOf } from './episodes'

const season = (count: number) => Array.from({ length: count }) as never
const seasons = { 'Temporada 10': season(1), '1': season(2), 'Temporada 2': season(0), Especiales: season(2) }

test.each([
  ['continues in the same season', '1', 0, ['1', 1]],
  ['skips a season without episodes', '1', 1, ['Temporada 10', 0]],
  ['specials are a separate season', 'Especiales', 0, ['Especiales', 1]],
  ['no season follows the specials', 'Especiales', 1, undefined],
  ['nothing follows the very last episode, not even specials', 'Temporada 10', 0, undefined],
  ['a missing season leads to the first', '7', 0, ['1', 0]],
])('%s', (_, seasonKey, index, expected) => {
  const next = nextEpisodePlace({ seasons, seasonKey, index })
  expect(next && [next.seasonKey, next.index]).toEqual(expected)
})

test('only a plain number counts as a season number', () => {
  expect(['2', ' 03 ', 'Temporada 2', ''].map(seasonNumberOf)).toEqual([2, 3, 0, 0])
})

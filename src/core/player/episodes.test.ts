import { expect, test } from 'vitest'
import { type EpisodeQueue, nextEpisodePlace, seasonNumberOf } from './episodes'

const season = (count: number) => Array.from({ length: count }) as never
const seasons = { 'Temporada 10': season(1), '1': season(2), 'Temporada 2': season(0), Especiales: season(1) }

test.each([
  ['the season goes on', '1', 0, ['1', 1]],
  ['a season without episodes is passed over', '1', 1, ['Temporada 10', 0]],
  ['specials come before the first season', 'Especiales', 0, ['1', 0]],
  ['after the very last there is none', 'Temporada 10', 0, undefined],
  ['a season that is not there leads to the first', '7', 0, ['Especiales', 0]],
])('%s', (_, seasonKey, index, expected) => {
  const next = nextEpisodePlace({ seasons, seasonKey, index } as Partial<EpisodeQueue> as EpisodeQueue)
  expect(next && [next.seasonKey, next.index]).toEqual(expected)
})

test('only a plain number counts as the number of a season', () => {
  expect(['2', ' 03 ', 'Temporada 2', ''].map(seasonNumberOf)).toEqual([2, 3, 0, 0])
})

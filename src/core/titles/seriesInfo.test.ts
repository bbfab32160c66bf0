import { expect, test } from 'vitest'
import { decodeSeriesInfo, readSeriesInfo } from './seriesInfo'

const numbersOf = (episodes: unknown) =>
  Object.entries(readSeriesInfo({ episodes }).seasons).map(
    ([season, list]) => `${season}: ${list.map(({ id }) => id)}`,
  )

test.each<[string, unknown, string[]]>([
  ['an object of seasons', { 1: [{ id: 1 }], 2: [{ id: 2 }] }, ['1: 1', '2: 2']],
  ['the episode’s own season wins', { 2: [{ id: 1, season: '3' }] }, ['3: 1']],
  ['seasons with names', { 'Temporada 4': [{ id: 1 }], Extras: [{ id: 2 }] }, ['1: 2', '4: 1']],
  ['a negative season', { 'Temporada 4': [{ id: 1, season: -1 }] }, ['4: 1']],
  ['a flat list', [{ id: 1, season_num: 2 }, { id: 2 }, { id: 3, info: { season: 2 } }], ['1: 2', '2: 1,3']],
  ['specials', { 0: [{ id: 1, season: 0 }], 1: [{ id: 2, season: 0 }] }, ['0: 1', '1: 2']],
  ['specials in a list', [{ id: 1, season: 0 }, { id: 2, season: 1 }, { id: 3 }], ['0: 1', '1: 2,3']],
  [
    'a series without numbers',
    [
      { id: 1, season: '0' },
      { id: 2, season: 0 },
    ],
    ['1: 1,2'],
  ],
  [
    'numbers as texts, one missing',
    [{ id: 1, episode_num: '10' }, { id: 2, episode_num: '9' }, { id: 3 }],
    ['1: 3,2,1'],
  ],
  ['invalid entries', { 1: 'none', 2: [null, 'x', { stream_id: 7 }] }, ['2: 7']],
  ['a list of seasons', [[{ id: 1, season: 1 }], [{ id: 2, season: 2 }]], ['1: 1', '2: 2']],
  ['episodes as an object', { 2: { 0: { id: 1 }, 5: { id: 2 } } }, ['2: 1,2']],
  ['nothing', null, []],
  ['something else', 'none', []],
])('%s', (_name, episodes, seasons) => expect(numbersOf(episodes)).toEqual(seasons))

test('whatever a server leaves out has a default', () => {
  const dropped: string[] = []
  const info = readSeriesInfo(
    {
      info: { plot: ' ', cover: '', movie_image: ' http://a/b.jpg ' },
      episodes: [
        { id: 5, info: { plot: ' Noche ' } },
        { title: 'Sin id', season: 2 },
      ],
    },
    (season, title) => dropped.push(`${season} ${title}`),
  )
  expect(info).toEqual({
    plot: null,
    cover: 'http://a/b.jpg',
    seasons: {
      1: [{ id: '5', title: 'Episodio', episodeNumber: 0, containerExtension: 'mp4', plot: 'Noche' }],
    },
  })
  expect(dropped).toEqual(['2 Sin id'])
})

test('ignores messages around the answer', () => {
  expect(decodeSeriesInfo('\ufeff Notice: {"episodes":[]}\n<br>')).toEqual({ episodes: [] })
  expect(decodeSeriesInfo('\ufeff []')).toEqual([])
  expect(() => decodeSeriesInfo('')).toThrow()
})

test('cleans up episode names like all names from outside: no character references, limited length', () => {
  const titleOf = (title: string) => readSeriesInfo({ episodes: [{ id: 1, title }] }).seasons[1]![0]!.title
  expect(titleOf(' Tom &amp; Jerry ')).toBe('Tom & Jerry')
  expect(titleOf('·'.repeat(300_000)).length).toBeLessThan(1000)
})

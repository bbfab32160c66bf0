import { expect, test } from 'vitest'
import {
  episodeResumeSeconds,
  episodeToGoOnWith,
  filmResumeSeconds,
  isWatchFinished,
  recordResumeSeconds,
  unfinishedEpisodePlace,
  wasLeftAtEpisode,
} from './resume'

const record = (lastPosition: number, totalDuration = 1000, more = {}) => ({
  episodeId: '',
  isFinished: false,
  lastPosition,
  totalDuration,
  ...more,
})

test.each([
  ['before 95 %', [record(949)], 949],
  ['at 95 %, and nothing older', [record(950)], undefined],
  ['at 95 %, with an older one', [record(950), record(300)], 300],
  ['of unknown length', [record(40, 0)], 40],
  ['barely begun', [record(0)], undefined],
  ['finished', [record(40, 1000, { isFinished: true })], undefined],
  ['of an episode', [record(40, 1000, { episodeId: '7' })], undefined],
])('where a film left %s resumes', (_, records, seconds) => {
  expect(filmResumeSeconds(records)).toBe(seconds)
})

test('on a TV only the latest record of a film counts', () => {
  expect(filmResumeSeconds([record(950), record(300)], { latestOnly: true })).toBeUndefined()
})

test('an episode resumes by its own latest record, on phones also near its end', () => {
  const records = [
    record(20, 1000, { episodeId: '8' }),
    record(960, 1000, { episodeId: ' 7' }),
    record(5, 1000, { episodeId: '7' }),
  ]
  expect(episodeResumeSeconds(records, '7')).toBeUndefined()
  expect(episodeResumeSeconds(records, '7', { alsoNearEnd: true })).toBe(960)
  expect(episodeResumeSeconds(records, '9')).toBeUndefined()
  expect(isWatchFinished(records[1])).toBe(true)
})

test.each([
  ['near its end', record(950), undefined, undefined],
  ['just before', record(949), 949, 949],
  ['of unknown length', record(300, 0), 300, undefined],
])('a home goes on with a title %s', (_, begun, onPhone, onTv) => {
  expect(recordResumeSeconds(begun, { isTv: false })).toBe(onPhone)
  expect(recordResumeSeconds(begun, { isTv: true })).toBe(onTv)
})

const episode = (id: string) => ({ id, title: '', episodeNumber: 0, containerExtension: 'mp4', plot: null })
const seasons = { '10': [episode('101')], '2': [episode('21'), episode('22')], '3': [] }
const left = (episodeId: string, lastPosition = 40) => record(lastPosition, 1000, { episodeId })

test('a series goes on with the episode left last that is unfinished and still there', () => {
  const place = episodeToGoOnWith(
    [left(''), left('gone'), left('101', 950), left('21', 0), left(' 22 '), left('21')],
    seasons,
  )
  expect(place).toEqual({ seasonKey: '2', index: 1 })
  expect(episodeToGoOnWith([left('gone')], seasons)).toBeUndefined()
})

test.each([
  ['half way', { episodeId: '22', seasonNumber: 2 }, { seasonKey: '2', index: 1 }, true],
  [
    'near its end',
    { episodeId: '22', seasonNumber: 2, lastPosition: 960 },
    { seasonKey: '2', index: 1 },
    false,
  ],
  [
    'and then taken off the server',
    { episodeId: '23', seasonNumber: 2 },
    { seasonKey: '2', index: 0 },
    false,
  ],
  ['in a season that is gone', { episodeId: '41', seasonNumber: 4 }, undefined, false],
  ['without a season', { episodeId: '21', seasonNumber: 0 }, undefined, false],
])('a series left at an episode %s opens there on the TV', (_, latest, place, goesOn) => {
  const finished = { ...left('101'), seasonNumber: 10, isFinished: true }
  const older = { ...left('101'), seasonNumber: 10 }
  const history = [finished, { ...left(''), ...latest }, older]
  expect(unfinishedEpisodePlace(history, seasons)).toEqual(place)
  const shown = place && seasons[place.seasonKey as '2'][place.index]!
  expect(shown !== undefined && wasLeftAtEpisode(history, shown.id)).toBe(goesOn)
})

import { expect, test } from 'vitest'
import {
  episodeResumeSeconds,
  episodeToGoOnWith,
  filmResumeSeconds,
  isWatchFinished,
  placeToOpen,
  recordResumeSeconds,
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

test('an episode resumes by its own latest record, on phones even near its end', () => {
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
])('a home resumes a title %s', (_, begun, onPhone, onTv) => {
  expect(recordResumeSeconds(begun, { isTv: false })).toBe(onPhone)
  expect(recordResumeSeconds(begun, { isTv: true })).toBe(onTv)
})

const episode = (id: string) => ({ id, title: '', episodeNumber: 0, containerExtension: 'mp4', plot: null })
const seasons = {
  '0': [episode('0'), episode('1')],
  '10': [episode('101')],
  '2': [episode('21'), episode('22')],
  '3': [],
}
const left = (episodeId: string, lastPosition = 40) => record(lastPosition, 1000, { episodeId })

test.each<[string, ReturnType<typeof left>[], [string, number] | undefined]>([
  ['at the half-watched episode', [left('21'), left('22')], ['2', 0]],
  ['where it was before another episode was opened by mistake', [left('101', 0), left('21')], ['2', 0]],
  [
    'at the next episode after the credits, not at an older half-watched one',
    [left('21', 950), left('101')],
    ['2', 1],
  ],
  ['into the next season', [left('22', 960)], ['10', 0]],
  ['nowhere after the last episode', [left('101', 960), left('21')], undefined],
  ['where the story was before the specials', [left('1', 960), left('0', 960), left('21', 960)], ['2', 1]],
  ['at an episode that still exists', [left(''), left('gone'), left(' 22 ')], ['2', 1]],
  ['nowhere if there is none', [left('gone')], undefined],
])('a series continues %s', (_, history, place) => {
  const goesOn = episodeToGoOnWith(history, seasons)
  expect(goesOn && [goesOn.seasonKey, goesOn.index]).toEqual(place)
})

test.each([
  ['where the story continues', { ...left('22', 960), seasonNumber: 2 }, { seasonKey: '10', index: 0 }],
  [
    'at its end once everything has been watched',
    { ...left('101', 960), seasonNumber: 10 },
    { seasonKey: '10', index: 0 },
  ],
  [
    'in its season if the episode ids are new',
    { ...left('old'), seasonNumber: 10 },
    { seasonKey: '10', index: 0 },
  ],
  [
    'at its beginning if its season is gone',
    { ...left('old'), seasonNumber: 4 },
    { seasonKey: '2', index: 0 },
  ],
])('a series opens %s', (_, latest, place) => expect(placeToOpen([latest], seasons)).toEqual(place))

import { expect, test } from 'vitest'
import type { WatchProgressRecord } from '../../core/catalog'
import {
  newSnapshot,
  type PlaybackProgressContext,
  type PlaybackStateSnapshot,
} from '../../core/player/playback'
import { WatchProgressSaver } from './WatchProgressSaver'

const context: PlaybackProgressContext = {
  providerId: 7,
  streamId: 'film',
  episodeId: '',
  seasonNumber: 0,
  name: 'Ceniza',
  displayName: 'Ceniza',
  type: 'movie',
}

function newSaver(first: Partial<PlaybackStateSnapshot> = {}, episodeId = '') {
  const saved: WatchProgressRecord[] = []
  const marked: string[] = []
  let state = { ...newSnapshot('vod'), playing: true, durationMs: 600_000, ...first }
  const saver = new WatchProgressSaver(
    { ...context, episodeId },
    () => state,
    async record => void saved.push(record),
    { isEpisodeWatched: id => marked.includes(id), toggleEpisodeWatched: async id => void marked.push(id) },
  )
  const at = (seconds: number, change: Partial<PlaybackStateSnapshot> = {}, force?: boolean) => {
    state = { ...state, positionMs: seconds * 1000, ...change }
    return saver.saveWatchProgressTick(force)
  }
  return { saved, marked, at }
}

test('saves once per second while playing, and whenever forced', async () => {
  const { saved, at } = newSaver()
  await at(0.9, {}, true)
  await at(30.1)
  await at(30.9)
  await at(31, { playing: false })
  await at(31, {}, true)
  await at(31, {}, true)
  expect(saved.map(({ position }) => position)).toEqual([30, 31, 31])
  expect(saved[0]).toEqual({ ...context, position: 30, duration: 600, isFinished: false })
})

test.each([
  [595, 600, true],
  [594, 600, false],
  [30, 0, false],
])('at %i s of %i s, isFinished is %s', async (position, duration, isFinished) => {
  const { saved, at } = newSaver({ durationMs: duration * 1000 })
  await at(position)
  expect(saved).toMatchObject([{ isFinished }])
})

test('marks an episode as watched once its credits begin, not when it was only opened briefly', async () => {
  const { marked, at } = newSaver({}, 'e1')
  await at(40)
  expect(marked).toEqual([])
  await at(570)
  await at(590)
  expect(marked).toEqual(['e1'])
})

test('saves no progress for channels', async () => {
  const { saved, at } = newSaver({ type: 'live' })
  await at(30, {}, true)
  expect(saved).toEqual([])
})

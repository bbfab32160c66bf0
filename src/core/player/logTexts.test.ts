import { expect, test } from 'vitest'
import { playbackSessionText, playbackStateText } from './logTexts'
import { newSnapshot } from './playback'

test('a log line tells the state of a player, but no account', () => {
  const url = 'http://host:8080/live/vera/secreto/12.ts'
  expect(playbackSessionText({ url, title: 'Kanto', type: 'live' })).not.toMatch(/vera|secreto/)

  const error = { message: `can't open ${url}` }
  const state = { ...newSnapshot('vod'), positionMs: 61_999, durationMs: 7_200_000, recoveries: 2, error }
  expect(playbackStateText(state)).toMatch(
    /^PlaybackStateSnapshot\(health: PlaybackHealth\.initializing, type: PlaybackContentType\.vod, playing: false, buffering: false, pos: 61s, dur: 7200s, rate: 1, vol: 1, muted: false, recoveries: 2, error: PlaybackErrorInfo\(message: can't open http:\/\/host:8080\/(?!.*secreto).*, details: null\)\)$/,
  )
})

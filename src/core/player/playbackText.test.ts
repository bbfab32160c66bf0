import { expect, test } from 'vitest'
import { newSnapshot } from './playback'
import { snapshotText } from './playbackText'

test('the log says what went wrong, but shows no account', () => {
  const error = {
    message: 'Error al abrir media',
    details: 'no answer from http://host/live/eva/faro2024/1.ts',
  }
  expect(snapshotText({ ...newSnapshot('vod'), health: 'error', positionMs: 61_900, error })).toBe(
    'PlaybackStateSnapshot(health: PlaybackHealth.error, type: PlaybackContentType.vod, playing: false, ' +
      'buffering: false, pos: 61s, dur: 0s, rate: 1, vol: 1, muted: false, recoveries: 0, error: PlaybackErrorInfo(' +
      'message: Error al abrir media, details: no answer from http://host/live/***/***/1.ts))',
  )
})

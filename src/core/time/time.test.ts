import { expect, test } from 'vitest'
import { formatShortDateTime, relativeUpdateText, relativeWatchTime } from './dateText'
import { formatPlaybackTime, formatTvPlaybackTime, resumeSecondsLabel, runtimeLabel } from './playbackTime'

test.each([
  [0, '00:00', '00:00', '0s'],
  [65.9, '01:05', '01:05', '1m 5s'],
  [3725, '01:02:05', '1:02:05', '62m 5s'],
  [36_000, '10:00:00', '10:00:00', '600m 0s'],
])('%d s is shown as %s, on a TV as %s, in a question as %s', (seconds, phone, tv, label) => {
  expect([formatPlaybackTime(seconds), formatTvPlaybackTime(seconds), resumeSecondsLabel(seconds)]).toEqual([
    phone,
    tv,
    label,
  ])
})

test('a film’s length is in minutes, then in hours and minutes', () => {
  expect([45, 60, 125].map(runtimeLabel)).toEqual(['45min', '1h 0min', '2h 5min'])
})

const now = new Date(2025, 2, 5, 21, 5).getTime()
const before = (hours: number) => now - hours * 3_600_000

test.each([
  [0.1, 'Hace 6 min', 'hoy'],
  [3, 'Hoy a las 18:05', 'hoy'],
  [24, 'Ayer', 'ayer'],
  [24 * 6, 'Ayer', 'hace 6 días'],
  [24 * 13, 'Ayer', 'hace 1 semanas'],
  [24 * 30, 'Ayer', '3/2/2025'],
])('%d hours ago: watched "%s", updated "%s"', (hours, watched, updated) => {
  expect([relativeWatchTime(before(hours), now), relativeUpdateText(before(hours), now)]).toEqual([
    watched,
    updated,
  ])
})

test('settings show the full date', () => expect(formatShortDateTime(now)).toBe('05/03/2025 21:05'))

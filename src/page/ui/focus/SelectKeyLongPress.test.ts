import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SelectKeyLongPress } from './SelectKeyLongPress'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** `busyMs`: how much later a busy page receives the release. No timer runs in the meantime. */
function pressFor(ms: number, busyMs = 0) {
  const looks: boolean[] = []
  const long = vi.fn()
  const press = new SelectKeyLongPress(pressed => looks.push(pressed))
  press.onSelectKeyDown(long, { timeStamp: 1000 })
  if (!busyMs) vi.advanceTimersByTime(ms)
  const shortIsDue = press.onSelectKeyUp({ timeStamp: 1000 + ms })
  vi.advanceTimersByTime(5000)
  return { shortIsDue, longRuns: long.mock.calls.length, looks }
}

test.each([
  [649, 0, true, 0],
  [651, 0, false, 1],
  [3000, 0, false, 1],
  [300, 2000, true, 0],
  [800, 2000, false, 1],
])('held for %i ms, received %i ms late: short %s, long %i times', (ms, late, shortIsDue, longRuns) => {
  expect(pressFor(ms, late)).toMatchObject({ shortIsDue, longRuns, looks: [true, false] })
})

test('ignores a release without a press', () => {
  const press = new SelectKeyLongPress()
  expect(press.onSelectKeyUp({ timeStamp: 9000 })).toBe(false)
})

test('runs nothing later if the press was cancelled', () => {
  const long = vi.fn()
  const press = new SelectKeyLongPress()
  press.onSelectKeyDown(long, { timeStamp: 0 })
  press.cancel()
  vi.advanceTimersByTime(5000)
  expect(long).not.toHaveBeenCalled()
})

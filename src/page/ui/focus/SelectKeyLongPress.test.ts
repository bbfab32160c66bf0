import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SelectKeyLongPress } from './SelectKeyLongPress'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** `busyMs`: the page hears of the release so much later, and runs no timer meanwhile. */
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
])('held for %i ms, heard %i ms late: short %s, long %i times', (ms, late, shortIsDue, longRuns) => {
  expect(pressFor(ms, late)).toMatchObject({ shortIsDue, longRuns, looks: [true, false] })
})

test('a release without its press does nothing', () => {
  const press = new SelectKeyLongPress()
  expect(press.onSelectKeyUp({ timeStamp: 9000 })).toBe(false)
})

test('what leaves the page while held runs nothing later', () => {
  const long = vi.fn()
  const press = new SelectKeyLongPress()
  press.onSelectKeyDown(long, { timeStamp: 0 })
  press.cancel()
  vi.advanceTimersByTime(5000)
  expect(long).not.toHaveBeenCalled()
})

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SelectKeyLongPress } from './SelectKeyLongPress'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

function pressFor(ms: number) {
  const looks: boolean[] = []
  const long = vi.fn()
  const press = new SelectKeyLongPress(pressed => looks.push(pressed))
  press.onSelectKeyDown(long)
  vi.advanceTimersByTime(ms)
  const shortIsDue = press.onSelectKeyUp()
  vi.advanceTimersByTime(5000)
  return { shortIsDue, longRuns: long.mock.calls.length, looks, press }
}

test.each([
  [649, true, 0],
  [650, false, 1],
  [3000, false, 1],
])('held for %i ms: short %s, long %i times', (ms, shortIsDue, longRuns) => {
  expect(pressFor(ms)).toMatchObject({ shortIsDue, longRuns, looks: [true, false] })
})

test('a release without its press does nothing', () => {
  const { press } = pressFor(100)
  expect(press.onSelectKeyUp()).toBe(false)
})

test('what leaves the page while held runs nothing later', () => {
  const long = vi.fn()
  const press = new SelectKeyLongPress()
  press.onSelectKeyDown(long)
  press.cancel()
  vi.advanceTimersByTime(5000)
  expect(long).not.toHaveBeenCalled()
})

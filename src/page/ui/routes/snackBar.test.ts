/*
 * Runs the shared message queue on fake timers, checking which message is current just before and
 * at each expiry, and after replacing or hiding.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hideErrorSnackBar, hideSnackBar, replaceSnackBar, showSnackBar, snackBars } from './snackBar'

beforeEach(() => vi.useFakeTimers())
// The queue outlives each test, so pending timers run first: each expiry starts the next one until
// the queue is empty. Real timers come back only after that.
afterEach(() => {
  vi.runAllTimers()
  vi.useRealTimers()
})

test('shows messages one after another, each for its own time', () => {
  showSnackBar('first', { durationMs: 2000 })
  showSnackBar('second')
  vi.advanceTimersByTime(1999)
  expect(snackBars.current?.text).toBe('first')
  vi.advanceTimersByTime(1)
  expect(snackBars.current?.text).toBe('second')
  vi.advanceTimersByTime(4000)
  expect(snackBars.current).toBeUndefined()
})

test('replacing shows a message immediately and drops the waiting ones', () => {
  showSnackBar('first')
  showSnackBar('second')
  // Leaves 100 ms on the first message's timer. Unless replacing cleared it, it would remove 'now'
  // during the next 3999 ms.
  vi.advanceTimersByTime(3900)
  replaceSnackBar('now')
  vi.advanceTimersByTime(3999)
  expect(snackBars.current?.text).toBe('now')
  hideSnackBar()
  expect(snackBars.current).toBeUndefined()
})

test('a new attempt hides the error of the previous one, but no other message', () => {
  replaceSnackBar('wrong password', { error: true })
  hideErrorSnackBar()
  expect(snackBars.current).toBeUndefined()
  replaceSnackBar('deleted')
  hideErrorSnackBar()
  expect(snackBars.current?.text).toBe('deleted')
})

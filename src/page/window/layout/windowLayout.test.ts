import { expect, test, vi } from 'vitest'
import { windowLayout } from './windowLayout'

test('what lies below a player keeps its layout until the window has shrunk again', () => {
  vi.useFakeTimers()
  const small = () => windowLayout.resize(1366, 680)
  small()
  expect(windowLayout.layout.tvLayout).toBe(false)
  const [first, next] = [windowLayout.hold(), windowLayout.hold()]
  windowLayout.resize(1366, 768)
  first()
  vi.advanceTimersByTime(2000)
  expect(windowLayout.layout.tvLayout).toBe(false)
  next()
  small()
  vi.advanceTimersByTime(2000)
  expect(windowLayout.layout.tvLayout).toBe(false)
  windowLayout.resize(1366, 768)
  expect(windowLayout.layout.tvLayout).toBe(true)
  vi.useRealTimers()
})

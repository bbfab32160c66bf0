import { expect, test, vi } from 'vitest'
import { pageZoom, windowLayout } from './windowLayout'

test('keeps the layout below a player until the window has shrunk again', () => {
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

test.each([
  ['a page without zoom', 1080, 1080, 1, 1],
  ['a TV with twice the pixels', 960, 960, 2, 1],
  ['zoomed in', 864, 1080, 1.25, 1.25],
  ['zoomed out on a sharp screen', 2160, 1080, 1, 0.5],
  ['a frame around the window', 1076, 1080, 1, 1],
  ['a browser sidebar', 1080, 1480, 1, 1],
  ['a window narrower than browsers allow', 393, 500, 2, 1],
  ['a window that hasn’t opened yet', 1080, 0, 1, 1],
])('%s', (_, innerWidth, outerWidth, devicePixelRatio, zoom) => {
  expect(pageZoom({ innerWidth, outerWidth, devicePixelRatio })).toBe(zoom)
})

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { whenPictureArrives } from './whenPictureArrives'

/** A browser whose requests for pictures are answered by the test. */
class FakeImage {
  static requests: FakeImage[] = []
  onload?: () => void
  onerror?: () => void
  set src(_address: string) {
    FakeImage.requests.push(this)
  }
  removeAttribute() {}
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('Image', FakeImage)
  FakeImage.requests = []
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a picture that comes late is noticed', () => {
  const arrived = vi.fn()
  whenPictureArrives('/artwork?url=x', arrived)
  vi.advanceTimersByTime(3000)
  FakeImage.requests[0]!.onerror?.()
  vi.advanceTimersByTime(12_000)
  expect(arrived).not.toHaveBeenCalled()
  FakeImage.requests[1]!.onload?.()
  expect(arrived).toHaveBeenCalledOnce()
})

test('a broken picture is given up in the end, and at once when its tile goes', () => {
  whenPictureArrives('/artwork?url=broken', vi.fn())
  const giveUp = whenPictureArrives('/artwork?url=gone', vi.fn())
  giveUp()
  for (let minute = 0; minute < 10; minute++) {
    vi.advanceTimersByTime(60_000)
    FakeImage.requests.at(-1)?.onerror?.()
  }
  expect(FakeImage.requests).toHaveLength(3)
})

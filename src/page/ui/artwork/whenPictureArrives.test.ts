/*
 * Checks the retries with a fake clock and fake images, so that minutes pass at once and each
 * request fails or succeeds on command.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { whenPictureArrives } from './whenPictureArrives'

/** Lets the test answer the browser's requests for pictures. */
class FakeImage {
  static requests: FakeImage[] = []
  onload?: () => void
  onerror?: () => void
  /**
   * Setting `src` is what makes a browser load a picture, so each assignment counts as one
   * request.
   */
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

test('notices a picture that arrives late', () => {
  const arrived = vi.fn()
  whenPictureArrives('/artwork?url=x', arrived)
  vi.advanceTimersByTime(3000)
  FakeImage.requests[0]!.onerror?.()
  vi.advanceTimersByTime(12_000)
  expect(arrived).not.toHaveBeenCalled()
  FakeImage.requests[1]!.onload?.()
  expect(arrived).toHaveBeenCalledOnce()
})

test('gives up on a broken picture after a few retries, or as soon as its tile is removed', () => {
  whenPictureArrives('/artwork?url=broken', vi.fn())
  const giveUp = whenPictureArrives('/artwork?url=gone', vi.fn())
  giveUp()
  // Each round fires the pending timer, then fails the latest request. The delays run out after
  // three requests, and the cancelled picture adds none.
  for (let minute = 0; minute < 10; minute++) {
    vi.advanceTimersByTime(60_000)
    FakeImage.requests.at(-1)?.onerror?.()
  }
  expect(FakeImage.requests).toHaveLength(3)
})

import { expect, test } from 'vitest'
import type { MpvCore } from './libmpv'
import { StreamPictures } from './StreamPictures'
import type { VideoRenderer } from './VideoRenderer'

test.each([
  ['while the engine is being asked for it', 1],
  ['later', 2],
])('shows a channel that starts with sound only, even if its picture arrives %s', async (_when, turn) => {
  const core = { observe() {}, set: async () => {}, read: async () => undefined }
  let isSeen = false
  const renderer = {
    holdFor() {},
    release() {
      isSeen = true
    },
  }
  const pictures = new StreamPictures(core as unknown as MpvCore, renderer as unknown as VideoRenderer)
  const bringPicture = () => pictures.notice('video-out-params/gamma', 'bt.1886')
  pictures.prepareFor('channel')
  const begun = pictures.begin()
  if (turn === 1) bringPicture()
  await begun
  expect(isSeen).toBe(turn === 1)
  if (turn === 2) bringPicture()
  expect(isSeen).toBe(true)
})

import type { Page } from 'playwright-core'
import { newProvider, newStreamItem } from '../src/core/catalog'
import type { Playable } from '../src/page/player/startPlayback'
import { openPageOnDevice } from '../test/pages/open'
import { connectToDevice, startPlayer } from '../test/player'
import type { Measurement } from './measurement'
import { type Colour, startPacedChannels } from './pacedChannels'

declare const start: (what: Playable) => void

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!

/** Opens the TV player with a red and a blue 1080p channel to switch between. */
async function watchChannels() {
  const channels = await startPacedChannels(25)
  const { address, program } = await startPlayer({ device: 'tv' })
  process.once('exit', () => program.kill())
  const { device, close } = await connectToDevice(address)
  await device.database.init()
  const { id } = await device.data.saveProvider(newProvider({ name: 'Casa', isM3u: true, isActive: true }))
  close()
  const items = (['red', 'blue'] satisfies Colour[]).map((name, turn) => {
    const url = channels.address(name, 2, turn)
    return newStreamItem({ type: 'live', name, url, providerId: id, categoryName: '' })
  })
  const page = await openPageOnDevice('Playing&tv', address, 'tv')
  await page.waitForFunction(() => 'start' in globalThis)
  const what: Playable = { type: 'live', channel: items[0]!, zapList: { channels: items, label: '' } }
  await page.evaluate(what => start(what), what)
  await page.waitForFunction(
    () => document.querySelector('video')?.getVideoPlaybackQuality().totalVideoFrames,
  )
  await page.waitForTimeout(1000)
  return {
    page,
    async stop() {
      await page.close()
      channels.close()
    },
  }
}

/** Time from a key on the remote to a picture in the new channel's colour. */
async function changeChannel(page: Page, key: string, colour: Colour) {
  const seen = page.evaluate(async colour => {
    const video = document.querySelector('video')!
    const look = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!
    const pressed = new Promise<number>(resolve =>
      addEventListener('keydown', ({ timeStamp }) => resolve(timeStamp), { once: true, capture: true }),
    )
    const start = await pressed
    for (;;) {
      await new Promise(resolve => video.requestVideoFrameCallback(resolve))
      look.drawImage(video, 0, 0, 1, 1)
      const [red, , blue] = look.getImageData(0, 0, 1, 1).data
      if (colour === 'red' ? red! > blue! : blue! > red!) return performance.now() - start
    }
  }, colour)
  await page.waitForTimeout(50)
  await page.keyboard.press(key)
  return seen
}

/** Time from a key press to the frame that shows its effect. */
async function answerToKey(page: Page, key: string) {
  const answered = page.evaluate(async () => {
    const start = await new Promise<number>(resolve =>
      addEventListener('keydown', ({ timeStamp }) => resolve(timeStamp), { once: true, capture: true }),
    )
    await new Promise(requestAnimationFrame)
    const { port1, port2 } = new MessageChannel()
    const drawn = new Promise(resolve => (port1.onmessage = resolve))
    port2.postMessage('')
    await drawn
    return performance.now() - start
  })
  await page.waitForTimeout(50)
  await page.keyboard.press(key)
  return answered
}

export const measurements: Measurement[] = [
  {
    name: 'tv player: channel change by key',
    async measure() {
      const { page, stop } = await watchChannels()
      const times: number[] = []
      for (let turn = 0; turn < 10; turn++) {
        times.push(await changeChannel(page, 'ArrowUp', 'blue'))
        await page.waitForTimeout(500)
        times.push(await changeChannel(page, 'ArrowDown', 'red'))
        await page.waitForTimeout(500)
      }
      await stop()
      return { ms: median(times), note: `at most ${Math.max(...times).toFixed(0)} ms` }
    },
  },
  {
    name: 'tv player: a key while 1080p plays',
    async measure() {
      const { page, stop } = await watchChannels()
      const ours: number[] = []
      const plain: number[] = []
      await page.keyboard.press('ArrowDown')
      for (let turn = 0; turn < 30; turn++) {
        ours.push(await answerToKey(page, turn % 2 ? 'ArrowLeft' : 'ArrowRight'))
        // For comparison, a key that does nothing.
        plain.push(await answerToKey(page, 'x'))
      }
      await stop()
      return { ms: median(ours), floorMs: median(plain), note: `at most ${Math.max(...ours).toFixed(0)} ms` }
    },
  },
]

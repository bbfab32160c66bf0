import { type ChildProcess, spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright-core'
import { DownloadsHost } from '../src/device/downloads/DownloadsHost'
import type { Accounts } from '../src/device/platform/accounts'
import { MpvCore } from '../src/device/player/libmpv'
import { StreamsHost } from '../src/device/streams/StreamsHost'
import type { PlayerController } from '../src/page/player/PlayerController'
import { openPageOnDevice } from '../test/pages/open'
import { startPlayer } from '../test/player'
import { startWorld } from '../test/world'
import type { Measurement } from './measurement'
import { type Colour, type PictureSize, startPacedChannels } from './pacedChannels'

declare const players: Record<'full' | 'preview', PlayerController>

const changes = 20

let window: Promise<Page> | undefined

/** Starts the whole player, with a test page that plays full screen. */
function openPlayer() {
  window ??= (async () => {
    const { address, program } = await startPlayer()
    process.once('exit', () => program.kill())
    const page = await openPageOnDevice('TwoPlayers', address)
    await page.waitForFunction(() => 'players' in globalThis)
    return page
  })()
  return window
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!

/** Time from the command to a picture in the new channel's colour on the screen. */
function changeChannel(page: Page, address: string, colour: Colour) {
  return page.evaluate(
    async ([address, colour]) => {
      const video = document.querySelector('video')!
      const look = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!
      const start = performance.now()
      void players.full.switchLiveChannel(colour, address)
      for (;;) {
        await new Promise(resolve => video.requestVideoFrameCallback(resolve))
        look.drawImage(video, 0, 0, 1, 1)
        const [red, , blue] = look.getImageData(0, 0, 1, 1).data
        if (colour === 'red' ? red! > blue! : blue! > red!) return performance.now() - start
      }
    },
    [address, colour] as const,
  )
}

/** Time from the command to the first picture in bare libmpv with its default settings. */
async function plainChange(core: MpvCore, address: string) {
  const start = performance.now()
  core.loadFile(address, '', () => {})
  for (;;) {
    await core.bell.rung()
    if (core.readEvents().some(({ kind }) => kind === 'restarted')) return performance.now() - start
  }
}

async function measureChanges(secondsAhead: number) {
  const channels = await startPacedChannels(25)
  const page = await openPlayer()
  const core = await MpvCore.start({ vo: 'null', ao: 'null', idle: 'yes', config: 'no' })
  const ours: number[] = []
  const plain: number[] = []
  for (let turn = 0; turn < changes; turn++) {
    const colour = turn % 2 ? 'red' : 'blue'
    const address = channels.address(colour, secondsAhead, turn)
    ours.push(await changeChannel(page, address, colour))
    await page.waitForTimeout(200)
    plain.push(await plainChange(core, address))
  }
  await core.destroy()
  await page.evaluate(() => players.full.pause())
  channels.close()
  const [least, most] = [Math.min(...ours), Math.max(...ours)]
  return { ms: median(ours), floorMs: median(plain), note: `${least.toFixed(0)} to ${most.toFixed(0)} ms` }
}

/**
 * Compares how long it takes until bare libmpv shows the first picture of a film: through the relay, and directly from
 * the provider.
 */
async function measureFilmStart() {
  const world = await startWorld()
  const { server, user, password } = world.account
  const direct = `${server}/movie/${user}/${password}/2001.mp4`
  const streams = new StreamsHost(noAccounts, new DownloadsHost('', noAccounts))
  const core = await MpvCore.start({ vo: 'null', ao: 'null', idle: 'yes', config: 'no' })
  let film = await streams.openFilm(direct)
  const throughRelay = async () => {
    const before = film
    const start = performance.now()
    film = await streams.openFilm(direct)
    const address = await film.address()
    const asked = performance.now() - start
    const shown = await plainChange(core, address)
    await before.close()
    return asked + shown
  }
  const relayed: number[] = []
  const plain: number[] = []
  for (let turn = 0; turn < changes; turn++) {
    // Starts the film twice each way, and counts only the second start. The first one also closes the film that was
    // opened the other way and, in the first turn, may have to wait until the mock provider has created the film.
    await throughRelay()
    relayed.push(await throughRelay())
    await plainChange(core, direct)
    plain.push(await plainChange(core, direct))
  }
  await core.destroy()
  await streams.stop()
  await world.close()
  return { ms: median(relayed), floorMs: median(plain) }
}

const noAccounts: Accounts = {
  read: async () => undefined,
  write: async () => {},
  remove: async () => {},
  lastProviderId: async () => 0,
}

const measuredMs = 15_000

/** Measures the milliseconds between two pictures, and how many pictures were lost. */
async function measurePictures(
  picturesPerSecond: number,
  { asFilm = false, size = '1080p' }: { asFilm?: boolean; size?: PictureSize } = {},
) {
  const channels = await startPacedChannels(picturesPerSecond, size)
  const page = await openPlayer()
  // Shows each pixel of the picture as one pixel of the screen. The window is half as high as the picture, because its
  // scale factor is 2.
  const height = size === '4K' ? 1080 : 540
  await page.setViewportSize({ width: (height * 16) / 9, height })
  const url = channels.address('blue', 2)
  if (asFilm) await page.evaluate(url => players.full.open({ type: 'vod', title: 'film', url }), url)
  else await changeChannel(page, url, 'blue')
  await page.waitForTimeout(2000)
  const shown = await page.evaluate(async measuredMs => {
    const video = document.querySelector('video')!
    const start = performance.now()
    const before = video.getVideoPlaybackQuality()
    let drawings = 0
    const count = () => {
      drawings++
      requestAnimationFrame(count)
    }
    requestAnimationFrame(count)
    await new Promise(resolve => setTimeout(resolve, measuredMs))
    const after = video.getVideoPlaybackQuality()
    const arrived = after.totalVideoFrames - before.totalVideoFrames
    const dropped = after.droppedVideoFrames - before.droppedVideoFrames
    const ms = performance.now() - start
    return { pictures: arrived - dropped, drawings, ms, height: video.videoHeight }
  }, measuredMs)
  channels.close()
  // If not even the page's own animations run, the figure says nothing about the player.
  if (!shown.drawings) throw new Error('The browser draws nothing at all: start again.')
  const due = (shown.ms / 1000) * picturesPerSecond
  const lost = Math.max(0, 1 - shown.pictures / due)
  return {
    ms: shown.ms / shown.pictures,
    floorMs: 1000 / picturesPerSecond,
    note: `${(lost * 100).toFixed(1)} % of the pictures lost, each ${shown.height} lines high`,
  }
}

/** Keeps importing a list of 310,000 items, in a separate process. */
async function importAllTheTime() {
  const world = await startWorld()
  const { server, user, password } = world.large.account
  let running: ChildProcess | undefined
  let isOver = false
  const start = () => {
    const program = fileURLToPath(new URL('./importProcess.js', import.meta.url))
    running = spawn(process.execPath, [program, 'phone', server, user, password], { stdio: 'ignore' })
    running.once('exit', () => isOver || start())
  }
  start()
  return async () => {
    isOver = true
    running?.kill()
    await world.close()
  }
}

export const measurements: Measurement[] = [
  {
    name: 'player: channel change, provider 2 s ahead',
    measure: () => measureChanges(2),
  },
  {
    name: 'player: channel change, provider in real time',
    measure: () => measureChanges(0),
  },
  {
    name: 'player: 1080p, 25 pictures a second',
    measure: () => measurePictures(25),
  },
  {
    name: 'player: start of a film through the relay',
    measure: measureFilmStart,
  },
  {
    name: 'player: 1080p film, 25 pictures a second',
    measure: () => measurePictures(25, { asFilm: true }),
  },
  {
    name: 'player: 4K film, 25 pictures a second',
    measure: () => measurePictures(25, { asFilm: true, size: '4K' }),
  },
  {
    name: 'player: 4K film, 50 pictures a second',
    measure: () => measurePictures(50, { asFilm: true, size: '4K' }),
  },
  {
    name: 'player: 1080p, 50 a second during an import',
    async measure() {
      // Creates the clips now rather than during the import.
      const channels = await startPacedChannels(50)
      channels.close()
      const stop = await importAllTheTime()
      try {
        return await measurePictures(50)
      } finally {
        await stop()
      }
    },
  },
]

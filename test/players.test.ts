/*
 * Drives two players on one test page, a full one and a preview, and checks their state, their
 * pictures and the requests that reach the simulated provider. Playwright's `evaluate` carries
 * each command into the page, where the globals declared below live, and brings plain results
 * back. World, player and window are shared by all tests, so each test starts with the streams
 * that the previous one left, and the order matters: the last test closes the window.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PlaybackSession } from '../src/core/player/playback'
import type { PlayerController } from '../src/page/player/PlayerController'
import { closeTestPages, openPageOnDevice } from './pages/open'
import { closeBrowser, killMediaProcess, startPlayer } from './player'
import { type Provider, startWorld } from './world'
import { madeStreams } from './world/madeStreams'

/** Long enough for a busy machine. */
const patience = { timeout: 20_000 }

type Which = 'full' | 'preview'
/**
 * These exist only in the page, so they can be used only inside functions passed to
 * `window.evaluate`. `beforeAll` waits until `players` is there.
 */
declare const players: Record<Which, PlayerController>
declare const showOnTv: (stream: { url: string; title: string } | undefined) => void

let world: Awaited<ReturnType<typeof startWorld>>
let player: Awaited<ReturnType<typeof startPlayer>>
let window: Page

beforeAll(async () => {
  await madeStreams(...[1001, 1002, 1003, 1004, 1013].map(id => `live/${id}.ts`), 'movie/2002.mkv')
  world = await startWorld()
  // Reads the whole film once and discards it. Waiting for the body also ends this request before
  // the player uses the same account, which allows only one connection.
  await (await fetch(stream('movie', '2901.mp4', world.rude))).arrayBuffer()
  player = await startPlayer()
  window = await openPageOnDevice('TwoPlayers', player.address)
  await window.waitForFunction(() => 'players' in globalThis)
  // Creating the streams for the first time takes minutes on a busy machine.
}, 600_000)

afterAll(async () => {
  // Stops the player first: it must end even if a window is still open and receiving pictures.
  await player.stop()
  await closeTestPages()
  await closeBrowser()
  await world.close()
})

/**
 * Builds addresses such as `<server>/live/<user>/<password>/1001.ts`. The default provider is read
 * at each call, so this works only after `beforeAll` has set `world`.
 */
const stream = (kind: 'live' | 'movie', file: string, provider: Provider = world) => {
  const { server, user, password } = provider.account
  return `${server}/${kind}/${user}/${password}/${file}`
}

const channel = (id: number): PlaybackSession => ({
  type: 'live',
  title: `${id}`,
  url: stream('live', `${id}.ts`),
})

/**
 * Resolves once the player's own `open` has, so tests can read the state directly afterwards.
 */
const open = (which: Which, session: PlaybackSession) =>
  window.evaluate(([which, session]) => players[which].open(session), [which, session] as const)

const stateOf = (which: Which) => window.evaluate(which => players[which].state, which)

/** Number of pictures that the page has received from each player. */
const pictures = () =>
  window.evaluate(() =>
    Array.from(document.querySelectorAll('video'), video => video.getVideoPlaybackQuality().totalVideoFrames),
  )

/**
 * Counts from the current totals and takes the smaller increase: with 40 new pictures in one
 * player and 12 in the other, the result is 12 and the wait goes on. Both must therefore pass 25,
 * and a frozen player can't hide behind a moving one.
 */
async function expectMovingPictures() {
  const [full, preview] = await pictures()
  await expect
    .poll(async () => {
      const now = await pictures()
      return Math.min(now[0]! - full!, now[1]! - preview!)
    }, patience)
    .toBeGreaterThan(25)
}

test('a full picture and a preview play side by side', async () => {
  await Promise.all([open('full', channel(1001)), open('preview', channel(1002))])
  expect(await stateOf('full')).toMatchObject({ health: 'ready', playing: true, title: '1001' })
  await expectMovingPictures()
  const sizes = () =>
    window.evaluate(() =>
      Array.from(document.querySelectorAll('video'), ({ videoWidth, videoHeight }) => [
        videoWidth,
        videoHeight,
      ]),
    )
  // No picture is larger than the element that shows it.
  await expect.poll(sizes, patience).toEqual([
    [1280, 720],
    [640, 360],
  ])
})

test('a film resumes where it was left, with its subtitles', async () => {
  const url = stream('movie', '2002.mkv')
  await open('full', { type: 'vod', title: 'film', url, startPositionMs: 90_000 })
  const state = await stateOf('full')
  expect(state).toMatchObject({ health: 'ready', playing: true })
  expect(state.durationMs).toBeGreaterThan(590_000)
  // The difference is absolute, so starting too early fails just as starting too late does.
  expect(Math.abs(state.positionMs - 90_000)).toBeLessThan(4000)

  const tracks = await window.evaluate(() => players.full.subtitleTracks())
  expect(tracks.map(({ language }) => language)).toEqual(['spa', 'eng'])
  // Chooses the second track, the English one, whose text is then expected on the page.
  await window.evaluate(id => players.full.selectSubtitleTrack(id), tracks[1]!.id)
  await window.getByText('Do you hear that?').waitFor()
})

test('viewers can zap, seek and choose the audio track with an account that allows one connection', async () => {
  // The position must have moved on, but not far: from 200,000 it has to lie between 200,500 and
  // 210,000. This rules out a stalled picture, a restart from zero and a seek that missed.
  // `recoveries: 0` also requires that the player got there without having to recover, as it might
  // if an old connection were still open beside the new one.
  const playsOnFrom = async (positionMs: number) => {
    await expect
      .poll(async () => (await stateOf('full')).positionMs - positionMs, patience)
      .toSatisfy(ms => ms > 500 && ms < 10_000)
    expect(await stateOf('full')).toMatchObject({ health: 'ready', playing: true, recoveries: 0 })
  }
  const rudeChannel = (file: string) =>
    open('full', { type: 'live', title: file, url: stream('live', file, world.rude) })
  await rudeChannel('1001.ts')
  await playsOnFrom(0)
  await rudeChannel('1002')
  await playsOnFrom(0)

  // This film has its index at the end of the file, so the player must seek to open it.
  const url = stream('movie', '2901.mp4', world.rude)
  await open('full', { type: 'vod', title: 'film', url, startPositionMs: 200_000 })
  await playsOnFrom(200_000)
  await window.evaluate(() => players.full.seek(500_000))
  await playsOnFrom(500_000)
  // Seeks backwards this time, after the forward seek above.
  await window.evaluate(() => players.full.seek(60_000))
  await playsOnFrom(60_000)
  await window.evaluate(() => players.full.selectAudioTrack('2'))
  // Demands a position above 61,500, so playback has to continue with the new audio track and not
  // merely stay where the last check found it.
  await playsOnFrom(61_000)
  await rudeChannel('1001.ts')
  await playsOnFrom(0)
})

test('a channel that is refused for a few seconds recovers automatically', async () => {
  const restore = world.spoil('1003.ts', { status: 403 })
  await open('full', channel(1003))
  // `open` resolves even though the channel is refused; the failure shows in the state.
  expect(await stateOf('full')).toMatchObject({ health: 'error', recovering: true })
  restore()
  await expect.poll(() => stateOf('full'), patience).toMatchObject({ health: 'ready', playing: true })
})

test('the TV preview only opens the stream on which the focus rests, and ends it when closed', async () => {
  // Matches 1010 to 1019 only, numbers that no other test here opens, so their requests don't
  // count.
  const opened = () => world.requests.filter(({ address }) => /\/live\/.*\/101\d\.ts/.test(address))
  const preview = (phase: string) => window.locator(`[data-preview=${phase}]`)
  await window.evaluate(
    async streams => {
      // Moves the focus on every 50 milliseconds, so only the last of the four streams keeps it.
      for (const stream of streams) {
        showOnTv(stream)
        await new Promise(resolve => setTimeout(resolve, 50))
      }
    },
    [1010, 1011, 1012, 1013].map(id => channel(id)),
  )
  await preview('playing').waitFor(patience)
  // The last seven characters are the file name. The comparison also fails if 1013 was requested
  // twice.
  expect(opened().map(({ address }) => address.slice(-7))).toEqual(['1013.ts'])

  await window.evaluate(() => showOnTv({ url: ' ', title: '' }))
  await window.getByText('URL vacía').waitFor()
  await window.evaluate(() => showOnTv(undefined))
  // The record of the request keeps counting while the stream is sent, so two readings a second
  // apart tell whether data still flows.
  const stream = opened()[0]!
  const sentInASecond = async () => {
    const { bytesSent } = stream
    await window.waitForTimeout(1000)
    return stream.bytesSent - bytesSent
  }
  await expect.poll(sentInASecond, patience).toBe(0)
})

test('when the player process dies, the next stream plays in a new one', async () => {
  killMediaProcess(player.program)
  // Waits until the page has noticed the death, so that the streams below are opened after it.
  await expect.poll(() => stateOf('full'), patience).toMatchObject({ health: 'error', remedy: 'newPlayer' })
  await Promise.all([open('full', channel(1003)), open('preview', channel(1004))])
  expect(await stateOf('full')).toMatchObject({ health: 'ready', playing: true, title: '1003' })
  await expectMovingPictures()
})

test('closing the window ends its streams', async () => {
  await Promise.all([open('full', channel(1001)), open('preview', channel(1002))])
  await window.close()
  // Adds up all requests since the start, so a single stream that is still being sent keeps the
  // total growing.
  const sent = () => world.requests.reduce((sum, { bytesSent }) => sum + bytesSent, 0)
  const hasStopped = async () => {
    const before = sent()
    // Waits in the test process, because the window is already closed.
    await new Promise(resolve => setTimeout(resolve, 2000))
    return sent() === before
  }
  await expect.poll(hasStopped, patience).toBe(true)
})

/*
 * Plays films, episodes and channels in the real player through a browser window, and checks what
 * the viewer sees and what the device stores. One simulated provider, one player and one data
 * folder serve the whole run, so watch history carries over from test to test. Each test opens its
 * own window into `page`, which the helpers read, and `afterEach` closes it. The test that kills
 * the player puts a new one in `player`, on the same data folder, for the tests that follow.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { closeTestPages } from './pages/open'
import { closeBrowser, killMediaProcess, startPlayer } from './player'
import { openPlayerPage, type PlayerPage, patience, storeProvider } from './playerPage'
import { startWorld } from './world'
import { madeStreams } from './world/madeStreams'

vi.setConfig({ testTimeout: 120_000 })

let world: Awaited<ReturnType<typeof startWorld>>
let player: Awaited<ReturnType<typeof startPlayer>>
let items: Awaited<ReturnType<typeof storeProvider>>
let page: PlayerPage
/**
 * Because the folder is passed to `startPlayer`, `stop` leaves it in place. That lets a second
 * player find the first one's data, and it is why `afterAll` has to delete it.
 */
const data = mkdtempSync(join(tmpdir(), 'telvane-playback-'))

beforeAll(async () => {
  await madeStreams(
    ...['live/1001.ts', 'live/1002.ts', 'live/1003.ts', 'movie/2002.mkv'],
    ...['series/3001101.mp4', 'series/3001102.mkv'],
  )
  world = await startWorld()
  player = await startPlayer({ device: 'phone', data })
  items = await storeProvider(player.address, world)
  // Opens a first window in advance, because that is slow.
  await openPlayerPage(player.address).then(({ window }) => window.close())
}, 240_000)

async function openPhone() {
  page = await openPlayerPage(player.address)
  await page.window.setViewportSize({ width: 852, height: 393 })
}

afterEach(() => page.window.close())

afterAll(async () => {
  // The windows close first, because they would try to reconnect to their device.
  await closeBrowser()
  await player.stop()
  await closeTestPages()
  await world.close()
  rmSync(data, { recursive: true, force: true, maxRetries: 10 })
})

const text = (text: string | RegExp) => page.window.getByText(text).first().waitFor(patience)

/** The position shown by the controls, in seconds. */
async function position() {
  // "01:40" becomes 1 and 40, so 100 seconds. The pattern needs exactly two digits on both sides,
  // so it doesn't match a time with hours.
  const [minutes, seconds] = (await page.shown(page.window.getByText(/^\d\d:\d\d$/))).split(':').map(Number)
  return minutes! * 60 + seconds!
}

test('a film plays, seeks, and resumes where it was after everything has been killed', async () => {
  await openPhone()
  await page.start({ type: 'movie', film: items.film })
  await page.isPlaying()
  // Taps near the right edge of the 852 pixel wide window, in quick succession so that their seeks
  // add up.
  for (let tap = 0; tap < 4; tap++) await page.window.touchscreen.tap(800, 150)
  // Matches an intermediate sum such as +20s as well; the position check below is what demands the
  // full 40 seconds.
  await text(/^\+\d0s$/)
  await expect.poll(position, patience).toBeGreaterThanOrEqual(40)
  // The position is stored while the film plays.
  const kept = async () => (await page.historyOf(items.film))[0]?.lastPosition
  // Must pass before the kill, because SIGKILL gives the player no chance to store the position on
  // its way out.
  await expect.poll(kept, patience).toBeGreaterThanOrEqual(40)
  await player.stop('SIGKILL')
  await page.window.close()

  // Assigned to the shared variable, so that later tests and `afterAll` use the running player and
  // not the dead one.
  player = await startPlayer({ device: 'phone', data })
  await openPhone()
  await page.start({ type: 'movie', film: items.film })
  // Accepts 00:00 to 01:59, because the film played on for an unknown time before the kill.
  await text(/¿Deseas reanudar desde 0[01]:\d\d\?/)
  await page.control('Reanudar').tap()
  await page.isPlaying()
  await expect.poll(position, patience).toBeGreaterThanOrEqual(40)
})

test('controls that appear under a resting mouse hide automatically', async () => {
  await openPhone()
  // Leaves the mouse where the seek bar will appear.
  await page.window.mouse.click(426, 275)
  await page.start({ type: 'movie', film: items.film }, { from: 'start' })
  const close = page.control('Cerrar')
  await page.control('Pausa').waitFor(patience)
  await close.waitFor({ state: 'detached', timeout: 15_000 })
  // A movement of two pixels has to be enough to bring the controls back.
  await page.window.mouse.move(426, 277, { steps: 2 })
  await close.waitFor(patience)
})

test('the controls stay while the mouse presses a button or holds the seek bar', async () => {
  await openPhone()
  await page.start({ type: 'movie', film: items.film }, { from: 'start' })
  await page.isPlaying()
  const { mouse, clock } = page.window
  // If the controls were to hide, they would do so in the next frame.
  const nextFrame = () => page.window.evaluate(() => new Promise(requestAnimationFrame))
  // Replaces the page's timers, so that `fastForward` can skip the time after which the controls
  // would hide. It doesn't wait for a frame to be drawn, hence `nextFrame` before the mouse is
  // released.
  await clock.install()
  await page.shown(page.control('Pausa'))
  await page.control('Silenciar').hover()
  // Hovering at another point of the same button moves the pointer while it is already over it.
  await page.control('Silenciar').hover({ position: { x: 9, y: 9 } })
  await clock.fastForward(10_000)
  // A click needs both press and release on the button. If the controls hid in between, the sound
  // would not be switched off and "Activar sonido" would not appear.
  await mouse.down()
  await clock.fastForward(10_000)
  await nextFrame()
  await mouse.up()
  await page.control('Activar sonido').waitFor(patience)
  const { x, y, height } = (await page.window.getByRole('slider', { name: 'Posición' }).boundingBox())!
  await mouse.move(x + 100, y + height / 2)
  await mouse.down()
  // Four steps of 25 pixels each, so the page sees a drag and not a single jump.
  await mouse.move(x + 200, y + height / 2, { steps: 4 })
  await clock.fastForward(20_000)
  await nextFrame()
  expect(await page.control('Cerrar').isVisible()).toBe(true)
  await mouse.up()
  // The same 20 seconds that changed nothing during the drag must hide the controls after the
  // release, which shows that the drag was what kept them.
  await clock.fastForward(20_000)
  await page.control('Cerrar').waitFor({ ...patience, state: 'detached' })
})

test('the screen may turn off when a film has been paused for some minutes, until it plays again', async () => {
  await openPhone()
  await page.start({ type: 'movie', film: items.film }, { from: 'start' })
  await page.isPlaying()
  const { clock } = page.window
  await clock.install()
  await page.press('Pausa')
  // Browsers keep the screen on while a `<video>` plays.
  const isPaused = () => page.window.locator('video').evaluate((video: HTMLVideoElement) => video.paused)
  // Each attempt skips five more minutes, until the element itself is paused. It can still be
  // playing when the film is already paused, so the button alone doesn't tell.
  await vi.waitFor(async () => {
    await clock.fastForward('05:00')
    expect(await isPaused()).toBe(true)
  }, patience)
  await page.press('Reproducir')
  await expect.poll(isPaused, patience).toBe(false)
})

test('a film stops at its end and counts as finished', async () => {
  await openPhone()
  await page.start({ type: 'movie', film: items.film }, { from: 599 })
  // The player stays open at the end and offers to play, instead of closing by itself.
  await page.shown(page.control('Reproducir'))
  await page.press('Cerrar')
  expect(await page.played()).toEqual({})
  expect(await page.historyOf(items.film)).toMatchObject([{ isFinished: true }])
})

test('the picture-in-picture window closes with the player', async () => {
  await openPhone()
  const { window } = page
  const isInPicture = () => window.evaluate(() => document.pictureInPictureElement !== null)
  await page.start({ type: 'movie', film: items.film }, { from: 'start' })
  // Uses a real tap, not `press`: browsers open picture-in-picture only after a user gesture, and
  // an event dispatched by script doesn't count as one. The whole step repeats because the
  // controls may hide before the tap.
  await vi.waitFor(async () => {
    await page.shown(page.control('Picture in Picture'))
    await page.control('Picture in Picture').tap({ timeout: 2000 })
    expect(await isInPicture()).toBe(true)
  }, patience)
  await window.keyboard.press('Escape')
  await page.played()
  await expect.poll(isInPicture, patience).toBe(false)
})

test('the next episode starts automatically', async () => {
  await openPhone()
  const { series, seasons, episodes } = items
  await page.start({ type: 'episode', series, seasons, seasonKey: '1', index: 0 }, { from: 232 })
  await text('Siguiente episodio en')
  await text('Puerto Ceniza — Marea 2')
  await page.isPlaying()
  // The first episode started at 232 seconds, so a position under 60 can only belong to the next
  // one.
  expect(await position()).toBeLessThan(60)
  await page.press('Cerrar')
  await page.played()
  const watched = await page.historyOf(series)
  // The latest episode comes first in the history.
  expect(watched.map(({ episodeId }) => episodeId)).toEqual([episodes[1]!.id, episodes[0]!.id])
  expect(watched[1]).toMatchObject({ isFinished: true })
})

test('zapping opens the last channel chosen, and an interrupted channel recovers', async () => {
  await openPhone()
  const { channels } = items
  await page.start({ type: 'live', channel: channels[0]!, zapList: { channels, label: 'TODOS' } })
  await page.isPlaying()
  const opened = () => world.requests.filter(({ address }) => address.startsWith('/live/'))
  // Limited to one time, so that the request made after the cut can succeed.
  const restore = world.spoil('1003.ts', { cutAfter: 1_500_000, times: 1 })
  // Two presses without a wait between them go from index 0 to index 2, that is from 1001 to 1003.
  await page.window.keyboard.press('ArrowRight')
  await page.window.keyboard.press('ArrowRight')
  await page.isPlaying()
  await text('Canal 1003')
  // A second request for 1003 shows that the channel was really interrupted and opened again; the
  // picture alone wouldn't.
  await expect
    .poll(() => opened().filter(({ address }) => address.includes('1003')).length, patience)
    .toBeGreaterThan(1)
  restore()
  await page.isPlaying()
})

test.each(['phone', 'tv'] as const)('a double click opens the channel list (%s layout)', async device => {
  page = await openPlayerPage(player.address, device)
  const { window } = page
  const { channels } = items
  await page.start({ type: 'live', channel: channels[0]!, zapList: { channels, label: 'TODOS' } })
  await vi.waitFor(async () => {
    await window.mouse.move(200, 200)
    await window.mouse.move(220, 200)
    await page.control('Canales').hover({ timeout: 2000 })
  }, patience)
  await page.control('Canales').evaluate(async button => {
    const { x, y, width, height } = button.getBoundingClientRect()
    // Created together, so that they count as a double click even on a busy machine.
    const clicks = [1, 2].map(detail => new MouseEvent('click', { bubbles: true, cancelable: true, detail }))
    // Looks up the element again for each click, after a frame has passed, so the second click
    // lands on whatever the first one has put there.
    for (const click of clicks) {
      document.elementFromPoint(x + width / 2, y + height / 2)!.dispatchEvent(click)
      await new Promise(requestAnimationFrame)
    }
  })
  // The second click would have closed the list by now.
  await window.waitForTimeout(500)
  expect(await window.getByText('3 CANALES DISPONIBLES').isVisible()).toBe(true)
})

test('a film continues where it was after the media engine crashes', async () => {
  await openPhone()
  await page.start({ type: 'movie', film: items.film }, { from: 100 })
  await page.isPlaying()
  killMediaProcess(player.program)
  // Without this wait, `isPlaying` could succeed on the controls from before the crash.
  await page.control('Pausa').waitFor({ ...patience, state: 'detached' })
  await page.isPlaying()
  await expect.poll(position, patience).toBeGreaterThanOrEqual(100)
})

test('channels still say that the account has expired after a downloaded film has played', async () => {
  await openPhone()
  const { film, channels } = items
  // The film has to be on the device before the account expires. Nothing here reverses
  // `world.expire()`, so a test placed after this one would meet an expired account.
  await page.download(film)
  world.expire()
  const opensInVain = async () => {
    await page.start({ type: 'live', channel: channels[0]! })
    await text(/^Tu cuenta ha caducado/)
    await page.window.keyboard.press('Escape')
    await page.played()
  }
  await opensInVain()
  await page.start({ type: 'movie', film }, { from: 'start' })
  await page.isPlaying()
  await page.press('Cerrar')
  await page.played()
  // Repeats the first check, because playing a local film in between must not change the message.
  await opensInVain()
})

/*
 * Checks the full-screen player on the TV: choosing episodes, resuming a film, changing channels
 * and returning to the channel grid. Most tests open a special player page and hand it the items
 * to play directly, whereas the last one goes through the whole app with a viewer of its own. The
 * data directory outlives a single player process, which lets one test kill the player and start
 * it again with the same data.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { closeTestPages } from './pages/open'
import { askDevice, closeBrowser, openWindow, startPlayer } from './player'
import { openPlayerPage, type PlayerPage, patience, storeProvider } from './playerPage'
import { remoteOf } from './remoteControl'
import { startForViewer } from './viewer'
import { startWorld } from './world'
import { madeStreams } from './world/madeStreams'

vi.setConfig({ testTimeout: 120_000 })

let world: Awaited<ReturnType<typeof startWorld>>
let player: Awaited<ReturnType<typeof startPlayer>>
let items: Awaited<ReturnType<typeof storeProvider>>
let page: PlayerPage
const data = mkdtempSync(join(tmpdir(), 'telvane-tv-player-'))

beforeAll(async () => {
  await madeStreams(
    ...['live/1001.ts', 'live/1002.ts', 'live/1003.ts', 'movie/2002.mkv'],
    ...['series/3001101.mp4', 'series/3001102.mkv', 'series/3001103.mp4'],
  )
  world = await startWorld()
  player = await startPlayer({ device: 'tv', data })
  items = await storeProvider(player.address, world)
}, 240_000)

// The page may be undefined if opening it failed, and a window that the test has already closed
// may be closed again.
afterEach(() => page?.window.close())

afterAll(async () => {
  // The windows close first, because they would try to reconnect to their device.
  await closeBrowser()
  await player.stop()
  await closeTestPages()
  await world.close()
  rmSync(data, { recursive: true, force: true, maxRetries: 10 })
})

/**
 * Also sets the shared "page", which the tests, position() and the clean-up after each test use.
 * The remote that is returned belongs to that new window.
 */
const openTv = async () => {
  page = await openPlayerPage(player.address, 'tv')
  return remoteOf(page.window)
}

const plays = (window: Page, title: string) =>
  vi.waitFor(async () => {
    expect(await window.locator('h1').first().textContent()).toBe(title)
    // The pause button appears only while something is playing, so a matching title alone is not
    // enough. The short timeout hands control back to the outer wait, which then reads the title
    // again.
    await window.locator('[data-action=playPause]', { hasText: 'Pausa' }).waitFor({ timeout: 1000 })
  }, patience)

/** The position shown by the seek bar, in seconds. */
async function position() {
  const text = await page.window
    .getByText(/^\d\d:\d\d$/)
    .nth(1)
    .textContent(patience)
  const [minutes, seconds] = text!.split(':').map(Number)
  return minutes! * 60 + seconds!
}

test('the remote can choose from the episodes of all seasons, and the next one starts automatically', async () => {
  const { press, focusComesTo } = await openTv()
  const { series, episodes } = items
  // Two episodes make up season 1 and the rest season 2, so the step from E02 to E03 crosses a
  // season boundary.
  const seasons = { 1: episodes.slice(0, 2), 2: episodes.slice(2) }
  await page.start({ type: 'episode', series, seasons, seasonKey: '1', index: 0 }, { from: 'start' })
  await plays(page.window, 'Puerto Ceniza — E01 Marea 1')
  await focusComesTo('TvPlayerRoot')
  await press('ArrowDown', 'ArrowRight', 'ArrowRight', 'Enter')
  await focusComesTo('ep_0')
  await press('ArrowDown')
  await focusComesTo('ep_1')
  await press('Enter')
  await focusComesTo('TvPlayerRoot')
  await plays(page.window, 'Puerto Ceniza — E02 Marea 2')

  // Seeks to the last seconds of the season's last episode.
  await press('ArrowUp')
  for (let step = 0; step < 23; step++) await press('ArrowRight')
  await press('Enter')
  await page.window.getByText('A CONTINUACIÓN').waitFor(patience)
  await plays(page.window, 'Puerto Ceniza — E03 Marea 3')
  await press('Backspace', 'Backspace')
  await focusComesTo('opener')
  // The newest entry comes first, so index 1 below is E02, the episode that ran to its end.
  const watched = await page.historyOf(series)
  expect(watched.map(({ displayName }) => displayName)).toEqual([
    'E03 · Marea 3',
    'E02 · Marea 2',
    'E01 · Marea 1',
  ])
  expect(watched[1]).toMatchObject({ isFinished: true })
})

test('a film resumes where it was after everything has been killed', async () => {
  const { press } = await openTv()
  await page.start({ type: 'movie', film: items.film }, { from: 100 })
  await plays(page.window, 'Órbita baja')
  // Starts at 100 seconds and skips forward, so a position of at least 130 can be told apart from
  // the starting point.
  await press('ArrowDown', 'ArrowRight', 'Enter', 'Enter', 'Enter')
  await expect.poll(position, patience).toBeGreaterThanOrEqual(130)
  await page.window.close()
  const { url, providerId } = items.film
  const isKept = async () => {
    const history = await askDevice(player.address, async ({ database, data }) => {
      await database.init()
      return await data.findWatchHistoryForStream(url, providerId!)
    })
    return history[0]!.lastPosition
  }
  // SIGKILL gives the process no chance to save anything on its way out. The position must
  // therefore be in the database before the kill, or the restart would have nothing to resume.
  await expect.poll(isKept, patience).toBeGreaterThanOrEqual(130)
  await player.stop('SIGKILL')

  // Uses the same data directory, and replaces the shared variable so that the final clean-up
  // stops the new process.
  player = await startPlayer({ device: 'tv', data })
  await openTv()
  await page.start({ type: 'movie', film: items.film }, { from: 'whereLeft' })
  await plays(page.window, 'Órbita baja')
  await expect.poll(position, patience).toBeGreaterThanOrEqual(130)
})

test('a channel that fails can be retried, or left for another', async () => {
  const { press } = await openTv()
  const { channels } = items
  const { window } = page
  // Only the middle one of the three channels fails, so it is met both on the way up from 1001 and
  // on the way down from 1003.
  const restore = world.spoil('1002.ts', { status: 403 })
  await page.start({ type: 'live', channel: channels[0]!, zapList: { channels, label: 'TODOS' } })
  await plays(window, 'Canal 1001')
  await press('ArrowUp')
  const failure = window.getByText('No se pudo reproducir el contenido')
  await failure.waitFor(patience)
  await press('ArrowUp')
  await plays(window, 'Canal 1003')
  await press('ArrowDown')
  await failure.waitFor(patience)
  restore()
  await press('Enter')
  await plays(window, 'Canal 1002')
})

test('choosing a group in the player opens it in the channel grid, and Back returns there, too', async () => {
  const viewer = await startForViewer(world.account, { device: 'tv' })
  const window = await openWindow(viewer.address, 'tv')
  const { press, go, focusComesTo } = remoteOf(window)
  // Holds OK for 800 ms, which marks the group instead of choosing it.
  const markGroup = () => window.keyboard.press('Enter', { delay: 800 })
  await focusComesTo('tv_tab_0')
  await press('ArrowRight', 'Enter')
  await focusComesTo('tv_live_mode_all')
  await go('ArrowLeft', 'tv_live_cat_0')
  await go('ArrowDown', 'tv_live_cat_1')
  await markGroup()
  await go('ArrowDown', 'tv_live_cat_2', 'tv_live_cat_3')
  await markGroup()
  // The first OK starts the preview and the second opens the full screen, so the preview must
  // exist before the second press.
  const watch = async () => {
    await press('Enter')
    await window.locator('[data-preview]').waitFor(patience)
    await press('Enter')
    await focusComesTo('TvPlayerRoot')
  }
  await window.getByText('Mirador HD').first().waitFor(patience)
  await go('ArrowRight', 'tv_live_grid_0')
  await watch()
  await plays(window, 'Mirador HD')
  await press('ArrowDown', 'ArrowLeft', 'Enter')
  // The player lists the two marked groups, and the focus starts on the second, whose channel is
  // playing. Choosing the first must therefore change what the grid shows.
  await focusComesTo('grp_1')
  await go('ArrowUp', 'grp_0')
  await press('Enter')
  await focusComesTo('tv_live_grid_0')
  await window.getByText('Brava Deporte 1').first().waitFor(patience)

  await watch()
  await press('Backspace', 'Backspace')
  await focusComesTo('tv_live_grid_0')
  await window.close()
  await viewer.stop()
})

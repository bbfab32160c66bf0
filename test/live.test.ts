/*
 * Tests live television from the list of channels through the preview to the full player, across
 * phone, tablet and TV sizes. All tests share one world, one player and one page, and run in
 * order, so each begins with the group, preview and window size that the previous one left. The
 * server's record of requests shows how many streams were opened, which the screen alone couldn't
 * tell. Small helpers find a channel, wait for a phase of the preview or start a channel only if
 * needed.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { userPreferencesKey } from '../src/core/userPreferences'
import { closeBrowser, openWindow, screens } from './player'
import { startForViewer } from './viewer'
import { startWorld } from './world'
import { madeStreams } from './world/madeStreams'

/** Long enough for a busy machine. */
const patience = { timeout: 25_000 }

/**
 * Assigned in beforeAll. The helpers below read these variables only when they are called, so they
 * can be defined before there is a page.
 */
let world: Awaited<ReturnType<typeof startWorld>>
let player: Awaited<ReturnType<typeof startForViewer>>
let page: Page

// The streams have to be made first, which can take long. The hook therefore has a limit of
// 240,000 ms, or four minutes, in place of Vitest's much shorter default.
beforeAll(async () => {
  // The streams of Mirador HD, Orilla TV, Brava Deporte 1 and Medianoche 18+.
  await madeStreams('live/1001.ts', 'live/1003.ts', 'live/1004.ts', 'live/1023.ts')
  world = await startWorld()
  player = await startForViewer(world.account, {
    device: 'phone',
    env: { TELVANE_DEVICE_CODE: '0000' },
    // The PIN and the preferences are stored before the window opens, so the page finds parental
    // control and biometrics switched on from the start.
    async before({ platform }) {
      await platform.parentalPin.set('2580')
      const preferences = { parentalControlEnabled: true, biometricEnabled: true }
      await platform.preferences.set(userPreferencesKey, JSON.stringify(preferences))
    },
  })
  page = await openWindow(player.address, 'phone')
  await page.getByText('TV', { exact: true }).first().tap()
  // Tapping ALL also brings up the groups, which are closed again to get back to the channels.
  await page.getByLabel('ALL', { exact: true }).tap()
  await page.locator('[data-focus=groups_close]').tap()
}, 240_000)

afterAll(async () => {
  await closeBrowser()
  await player.stop()
  await world.close()
})

const channel = (name: string) => page.locator('[data-index]').getByText(name, { exact: true })
const preview = (phase: string) => page.locator(`[data-preview=${phase}]`)
const isPreviewed = (name: string) => page.locator(`[aria-current=true]`, { hasText: name }).waitFor(patience)
/**
 * The record grows over the whole run. Only the first test can expect a total of one, and later
 * ones compare with a number taken beforehand.
 */
const streams = () => world.requests.filter(({ address }) => address.startsWith('/live/'))

/** Plays a channel in the preview. Doesn't tap it if it is already there, because that would open the player. */
async function watch(name: string) {
  const isOpen = await page.locator('[aria-current=true]', { hasText: name }).count()
  if (!isOpen) await channel(name).tap(patience)
  // The name is awaited before the phase, because the preview could still be playing the previous
  // channel.
  await isPreviewed(name)
  await preview('playing').waitFor(patience)
}

test('tapping through the channels opens a single stream, which continues when the phone is rotated', async () => {
  await channel('Brava Deporte 1').waitFor(patience)
  // All three clicks happen in one call inside the page, with no round trip to the test between
  // them. Only the last channel may open a stream.
  await page.evaluate(
    names => {
      const cells = [...document.querySelectorAll('[data-index]')]
      for (const name of names) {
        cells
          .find(cell => cell.textContent === name)!
          .querySelector<HTMLElement>('[data-focus]')!
          .click()
      }
    },
    ['Mirador HD', 'Orilla TV', 'Brava Deporte 1'],
  )
  await preview('playing').waitFor(patience)
  await isPreviewed('Brava Deporte 1')
  expect(streams()).toHaveLength(1)

  await page.setViewportSize(screens.tablet.viewport)
  await page.getByText('EPG · Brava Deporte 1').waitFor(patience)
  await page.getByText('EN EMISIÓN').waitFor(patience)
  await preview('playing').waitFor()
  // A cell's width tells the two layouts apart: more than 400 px in the list, less than 150 px in
  // the grid.
  const widest = () =>
    page
      .locator('[data-focus=live_list] [data-index]')
      .last()
      .evaluate(cell => cell.clientWidth)
  await page.getByLabel('Ver en lista').tap()
  await expect.poll(widest).toBeGreaterThan(400)

  const rows = page.locator('[data-focus=live_list]').last()
  // Repeated, because a list that has just appeared is still restoring its position.
  await expect
    .poll(async () => {
      // Rows that are scrolled far enough away leave the document, so a count of zero shows that
      // the list has really moved.
      await rows.evaluate(list => list.scrollTo(0, 400))
      return channel('Mirador HD').count()
    })
    .toBe(0)
  // Each layout keeps its own position. The phone's list still shows Mirador HD, and back at
  // tablet size the scrolled position returns, so the channel has to disappear again.
  await page.setViewportSize(screens.phone.viewport)
  await channel('Mirador HD').waitFor()
  await page.setViewportSize(screens.tablet.viewport)
  await channel('Mirador HD').waitFor({ state: 'detached' })

  // Otherwise, this would be the second half of a double tap, which the player ignores here.
  await page.waitForTimeout(450)
  await page.getByLabel('Ver en cuadrícula').tap()
  await expect.poll(widest).toBeLessThan(150)
  await page.setViewportSize(screens.phone.viewport)
  // Still the one stream from the beginning, after four changes of size and two of layout.
  expect(streams()).toHaveLength(1)
})

test('an adult channel asks for a fingerprint or PIN, once, and without them nothing changes', async () => {
  await watch('Brava Deporte 1')
  const opened = streams().length
  const pin = page.getByPlaceholder('••••')
  // Turns down the first dialog, after which the PIN can be typed instead.
  const tapAndEnter = async (digits: string) => {
    await channel('Medianoche 18+').tap()
    await page
      .getByRole('dialog', { name: /^Desbloquea el contenido/ })
      .getByText('Cancelar')
      .tap()
    await pin.fill(digits)
    await pin.press('Enter')
  }
  await tapAndEnter('1234')
  // Wrong digits close the question without an error to dismiss. The channel from before must
  // still be in the preview, with no new stream requested.
  await pin.waitFor({ state: 'detached' })
  await isPreviewed('Brava Deporte 1')
  expect(streams()).toHaveLength(opened)

  await tapAndEnter('2580')
  await isPreviewed('Medianoche 18+')
  await preview('playing').waitFor(patience)
  // Leaves the adult channel and returns to it. This time nothing is entered, so the channel only
  // plays if the earlier unlocking still holds.
  await channel('Mirador HD').tap()
  await isPreviewed('Mirador HD')
  await channel('Medianoche 18+').tap()
  await isPreviewed('Medianoche 18+')
  await preview('playing').waitFor(patience)
})

// Runs before the other tests in which streams fail: every failure checks the account, and the result is kept for five
// minutes.
test('says that the account has expired, in the preview and in the player, and plays once it is renewed', async () => {
  const renew = world.expire()
  const expired = page.getByText('Tu cuenta ha caducado. Renuévala con tu proveedor.')
  await channel('Brava Deporte 1').tap()
  await expired.waitFor(patience)
  // Opens the player while the preview shows the error, so the same message has to appear there
  // too.
  await page.getByLabel('Pantalla completa').tap()
  const inPlayer = page.locator('[data-focus^=page_]').filter({ has: expired })
  await inPlayer.waitFor(patience)
  renew()
  await page.getByText('Reintentar').tap()
  // The locator matches a page only while it contains the message. It counts as detached once the
  // message goes, although the player itself stays open, which the next line checks.
  await inPlayer.waitFor({ state: 'detached', ...patience })
  await expect.poll(() => page.locator('[data-focus^=page_] video').isVisible(), patience).toBe(true)
  await page.keyboard.press('Escape')
  await page.locator('[data-focus^=page_]').waitFor({ state: 'detached' })
})

test('shows an error if the server doesn’t send a channel, and a tap retries it', async () => {
  const restore = world.spoil('/live/', { status: 404 })
  await channel('Mirador HD').tap()
  await isPreviewed('Mirador HD')
  await page.getByText('No se puede reproducir').waitFor(patience)
  restore()
  // The channel is already the current one, and with a working stream this tap would open the
  // player. After a failure it has to load the preview again.
  await channel('Mirador HD').tap()
  await preview('playing').waitFor(patience)
})

test('a double click on the player’s close button doesn’t press the tab below it', async () => {
  await watch('Mirador HD')
  await channel('Mirador HD').tap()
  const close = page.locator('[data-focus^=page_]').getByRole('button', { name: 'Cerrar', exact: true })
  // The first click closes the player, and the second lands on whatever is then at the same place.
  await close.dblclick(patience)
  await close.waitFor({ state: 'detached' })
  // Gives a wrongly pressed tab time to change the section before the channel is looked for.
  await page.waitForTimeout(300)
  expect(await channel('Mirador HD').isVisible()).toBe(true)
})

test('a second tap opens the player with the same stream, and the channel counts as watched', async () => {
  await watch('Mirador HD')
  const opened = streams().length
  await channel('Mirador HD').tap()
  const picture = page.locator('[data-focus^=page_] video')
  await picture.waitFor(patience)
  // videoWidth is 0 until the browser knows the size of the picture, so another value shows that
  // the stream has arrived in the player.
  await expect
    .poll(() => picture.evaluate(video => (video as HTMLVideoElement).videoWidth), patience)
    .not.toBe(0)
  await preview('playing').waitFor({ state: 'detached' })
  // The player takes over the stream of the preview, so no further request may appear.
  expect(streams()).toHaveLength(opened)
  await page.keyboard.press('Escape')
  await picture.waitFor({ state: 'detached' })
  await page.getByLabel('ULTIMO VISTO').tap()
  // Orilla TV hasn't been opened in the player so far, so it must drop out of the watched
  // channels.
  await channel('Orilla TV').waitFor({ state: 'detached' })
  await channel('Mirador HD').waitFor()
  // A second tap on the same tab switches the filter off and brings the other channels back.
  await page.getByLabel('ULTIMO VISTO').tap()
  await channel('Orilla TV').waitFor()
})

/** Whether an element can be seen where it is: not covered, scrolled away or cut off. */
const isInSight = (selector: string) =>
  page.locator(selector).evaluate(element => {
    // Tests the centre of the element: with x 100 and width 200, the point is at 300 less 100,
    // that is 200. A child found there counts as well. Outside the window elementFromPoint returns
    // null, for which contains gives false.
    const { x, y, width, height } = element.getBoundingClientRect()
    return element.contains(document.elementFromPoint(x + width / 2, y + height / 2))
  })

test('the preview and the focused channel stay in sight on a keyboard, and the preview in a low window', async () => {
  await page.getByLabel('ALL', { exact: true }).tap()
  await page.locator('[data-focus=groups_close]').tap()
  await page.setViewportSize({ width: 393, height: 640 })
  await watch('Orilla TV')
  const preview = '[data-focus=preview]'
  // The preview slides in, and the list scrolls along.
  await page.locator('[data-edge=top][style*="--room-above: 220px"]').waitFor(patience)
  await page.locator('[data-focus=live_list_0]').focus()
  for (const key of ['ArrowDown', 'ArrowDown', 'Tab', 'Tab', 'Tab']) {
    await page.keyboard.press(key)
    // The selector requires the focus to be on a channel, so the check also fails if Tab leaves
    // the list. It is polled because the list may still be scrolling.
    await expect.poll(() => isInSight('[data-focus^=live_list_]:focus'), patience).toBe(true)
    expect(await isInSight(preview)).toBe(true)
  }
  await page.setViewportSize({ width: 480, height: 400 })
  await expect.poll(() => isInSight(preview), patience).toBe(true)
  await page.setViewportSize(screens.phone.viewport)
  await expect.poll(() => isInSight(preview), patience).toBe(true)
})

test('the list keeps its place when the phone is rotated with a channel in the preview', async () => {
  await page.getByLabel('ALL', { exact: true }).tap()
  await page.locator('[data-focus=groups_close]').tap()
  const closePreview = page.locator('[data-focus=preview_close]')
  // Whether a preview is open depends on the previous tests, so it is closed only if it is there.
  if (await closePreview.count()) await closePreview.tap()
  await closePreview.waitFor({ state: 'detached' })
  await page.locator('[data-focus=live_list]').evaluate(list => list.scrollTo(0, 0))
  // At the bottom of the screen: the list scrolls up as the preview slides in.
  await channel('Pausa').tap()
  await isPreviewed('Pausa')
  const { width, height } = screens.phone.viewport
  // Swapping width and height gives the phone on its side. The second size turns it upright again,
  // and the channel must be in sight after both.
  for (const viewport of [{ width: height, height: width }, screens.phone.viewport]) {
    // Until the preview has slid to its place.
    await page.waitForTimeout(700)
    await page.setViewportSize(viewport)
    await page.waitForTimeout(700)
    expect(await isInSight('[data-focus=live_list] [data-index="12"]')).toBe(true)
  }
})

test('the channel continues when the window grows to TV size, and when it shrinks again', async () => {
  await watch('Orilla TV')
  // Twice, because the TV layout's code is only loaded the first time.
  for (let time = 0; time < 2; time++) {
    await page.setViewportSize({ width: 1280, height: 720 })
    await page.getByText('OK → Pantalla completa').waitFor(patience)
    // The focus has to land on the channel that was playing, not on the first one in the grid.
    await page.locator('[data-focus^=tv_live_grid]:focus', { hasText: 'Orilla TV' }).waitFor(patience)
    await page.setViewportSize(screens.phone.viewport)
    await isPreviewed('Orilla TV')
    await preview('playing').waitFor(patience)
  }
})

test('a larger window stays in the group that was opened after a channel', async () => {
  await watch('Orilla TV')
  await page.getByLabel('ALL', { exact: true }).tap()
  // The group appears where the finger was, so an immediate tap would be half of a double tap.
  await page.waitForTimeout(500)
  await page.locator('[data-focus^=group_]').getByText('Deportes').tap()
  await channel('Orilla TV').waitFor({ state: 'detached' })
  await page.setViewportSize({ width: 1280, height: 720 })
  await page.locator('[data-focus=tv_live_grid]').getByText('Brava Deporte 1').waitFor(patience)
  // Leaves time for a late jump to the old channel. The next check doesn't wait, so without this
  // pause it could look too early.
  await page.waitForTimeout(500)
  expect(await page.locator('[data-focus=tv_tab_1]:focus').count()).toBe(1)
  await page.setViewportSize(screens.phone.viewport)
  // Back at phone size, the group with the sports channels must still be the open one.
  await channel('Brava Deporte 1').waitFor(patience)
})

test('channels that replace an empty tab don’t fade in over its message', async () => {
  const message = 'No hay canales en esta sección'
  await page.getByLabel('FAVORITOS').tap()
  await page.getByText(message).waitFor()
  await page.evaluate(message => {
    // The observer runs in the page whenever the tree changes, so it also catches a moment too
    // brief for checks made from the test. It looks for the old message in a part that is on its
    // way out but still visible.
    new MutationObserver((_, observer) => {
      const leaving = [...document.querySelectorAll('[data-focus=live_screen] [inert] p')]
      const isLeft = leaving.some(
        title => title.textContent === message && title.checkVisibility({ visibilityProperty: true }),
      )
      if (!isLeft) return
      // The finding is kept on the body, where the test can read it afterwards.
      document.body.dataset.flash = 'true'
      observer.disconnect()
    }).observe(document.body, { childList: true, subtree: true })
  }, message)
  await page.getByLabel('ALL', { exact: true }).tap()
  await page.locator('[data-focus=groups_close]').tap()
  await channel('Orilla TV').waitFor()
  // Gives the fade time to run, so that a message shown during it would have been noticed.
  await page.waitForTimeout(400)
  expect(await page.evaluate(() => document.body.dataset.flash)).toBeUndefined()
})

test('opening another section ends the stream', async () => {
  await watch('Orilla TV')
  // The record of the latest request is kept, because its bytesSent goes on growing as long as the
  // server is sending.
  const stream = streams().at(-1)!
  await page.getByText('Pelis').tap()
  await preview('playing').waitFor({ state: 'detached' })
  const sent = async () => {
    const { bytesSent } = stream
    await page.waitForTimeout(1500)
    // What was sent within 1.5 seconds: with 5000 bytes before and 8000 after, the result is 3000.
    // It is polled until it reaches 0, since the connection may take a moment to end.
    return stream.bytesSent - bytesSent
  }
  await expect.poll(sent, patience).toBe(0)
})

test('an empty tab doesn’t offer to add a first list while the player starts', async () => {
  const films = page.locator('[data-focus=movies_screen]')
  const empty = films.getByText('No hay favoritos', { exact: true })
  await page.getByText('Pelis').tap()
  await films.getByLabel('FAVORITOS').tap()
  await empty.waitFor()
  // An init script runs on each load before the page's own scripts, so the observer sees the very
  // first content. It watches the document, as there may be no body yet.
  await page.addInitScript(() => {
    new MutationObserver(() => {
      const text = document.querySelector('[data-focus=movies_screen]')?.textContent
      if (text?.includes('Añadir mi propia lista')) document.body.dataset.flash = 'true'
    }).observe(document, { childList: true, subtree: true })
  })
  // The reload also creates a new body, so a mark left on the old one can't affect the result.
  await page.reload()
  await empty.waitFor(patience)
  await page.waitForTimeout(400)
  expect(await page.evaluate(() => document.body.dataset.flash)).toBeUndefined()
})

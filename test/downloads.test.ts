/*
 * Drives the player's phone page in a real browser to download a film and watch it. The page
 * helpers work on the `page` opened in `beforeAll`. The single test is one long path: it plays
 * during the download, closes the world, and then plays again from the title page and from the
 * settings. Each step depends on the state that the one before it left behind.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { closeBrowser, openWindow } from './player'
import { startForViewer } from './viewer'
import { startWorld } from './world'

/** Long enough for a busy machine. */
const patience = { timeout: 40_000 }

let world: Awaited<ReturnType<typeof startWorld>>
let player: Awaited<ReturnType<typeof startForViewer>>
let page: Page

/** A film with its index at the end of the file. Its provider allows only one connection. */
const film = 'Índice al final'

beforeAll(async () => {
  world = await startWorld()
  const { server, user, password } = world.rude.account
  // Creates the film before a test has to wait for it.
  const made = await fetch(`${server}/movie/${user}/${password}/2901.mp4`)
  // Drops the rest of the film, so that this request does not keep the provider's one connection
  // busy.
  await made.body?.cancel()
  player = await startForViewer(world.rude.account, { device: 'phone', env: world.environment })
  page = await openWindow(player.address, 'phone')
}, 240_000)

afterAll(async () => {
  await closeBrowser()
  // The world is not closed here, because the test closes it halfway.
  await player.stop()
})

const tab = (name: string) => page.getByText(name, { exact: true }).last()
const titlePage = () => page.locator('[data-focus^=page_]').last()
const picture = () => page.locator('[data-focus^=page_] video')

const isPlaying = () => {
  // A video has width 0 until its metadata has loaded. A failed evaluation also counts as 0, so
  // polling goes on.
  const width = () => picture().evaluate(video => (video as HTMLVideoElement).videoWidth)
  return expect.poll(() => width().catch(() => 0), patience).not.toBe(0)
}
/** The player asks whether to resume if the film has been played for more than a second. */
async function startOver() {
  const anew = page.getByText('Empezar de nuevo')
  await anew.or(picture()).first().waitFor(patience)
  if (await anew.isVisible()) await anew.tap()
  await isPlaying()
}
async function leavePlayer() {
  await page.keyboard.press('Escape')
  await picture().waitFor({ state: 'detached' })
}

test('plays a film during its download, and afterwards even without its provider', async () => {
  await tab('Pelis').tap()
  const films = page.locator('[data-focus=movies_screen]')
  await films.getByLabel('ALL', { exact: true }).tap()
  await films.locator('[data-focus=groups_close]').tap()
  await films.locator('[data-index]').getByText(film).last().tap()
  await films.getByText('MÁS DETALLES').tap()
  // Slows the film's transfer so that the download is still running when playback starts.
  // `restore` lifts this later, and the rest arrives at full speed.
  const restore = world.spoil('2901.mp4', { bytesPerSecond: 300_000, times: 1 })
  await titlePage().getByText('DESCARGAR').tap()
  const notice = page.getByRole('dialog')
  await notice.getByRole('checkbox').tap()
  await notice.getByText('Continuar').tap()
  await page.getByText('Descarga offline iniciada.').waitFor(patience)
  await titlePage().getByText('REPRODUCIR').tap()
  await isPlaying()
  await leavePlayer()
  restore()
  await titlePage().getByText('DESCARGADA').waitFor(patience)
  // From here on the film can come from nowhere but the device.
  await world.close()
  await titlePage().getByText('REPRODUCIR').tap()
  await startOver()
  await leavePlayer()

  await titlePage().getByLabel('Volver').tap()
  await tab('Ajustes').tap()
  await page.getByText(/^Completada/).waitFor(patience)
  await page.getByLabel('Reproducir offline').tap()
  await startOver()

  const bar = page.getByRole('slider', { name: 'Posición' })
  await vi.waitFor(async () => {
    // Shows the slider again if the controls have disappeared. The whole block is repeated if they
    // vanish between two of its steps.
    if (!(await bar.count())) await page.touchscreen.tap(196, 300)
    const { width, height } = (await bar.boundingBox({ timeout: 1000 }))!
    // Nine tenths of ten minutes is 09:00, so the pattern below, from 09:05 to 09:59, is met after
    // about five more seconds of playback.
    await bar.tap({ position: { x: width * 0.9, y: height / 2 }, timeout: 2000 })
  }, patience)
  // Playback continues from the chosen position, near the end of the film, which lasts ten minutes.
  await titlePage()
    .getByText(/^09:(0[5-9]|[1-5]\d)$/)
    .waitFor(patience)
  await leavePlayer()
  await page.getByLabel('Reproducir offline').tap()
  await page.getByText(/reanudar desde 09:/).waitFor(patience)
})

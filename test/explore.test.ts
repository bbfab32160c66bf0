/*
 * Tests the player's discovery section by touch, in windows the size of a phone or a tablet. The
 * world and the player are shared by all tests, while each test opens its own `window`, which the
 * helpers read and `afterEach` closes. Failures are provoked in the world with `spoil`, and use of
 * the model is measured by counting the world's requests. What one test stores on the device, such
 * as a favourite genre or a linked key, is still there for the next, so the test about the missing
 * key comes before the one that saves it directly.
 */
import { execFileSync } from 'node:child_process'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test } from 'vitest'
import { readUserPreferences, userPreferencesKey, withPersonalList } from '../src/core/userPreferences'
import { fingerOn } from './finger'
import { closeBrowser, connectToDevice, openWindow, screens } from './player'
import { startForViewer } from './viewer'
import { startWorld, type World } from './world'

/** Long enough for a busy machine. */
const patience = { timeout: 25_000 }

let world: World
let player: Awaited<ReturnType<typeof startForViewer>>
let window: Page

beforeAll(async () => {
  world = await startWorld()
  player = await startForViewer(world.account, {
    device: 'tablet',
    env: world.environment,
    // Stores the favourite group under the provider's id, which is known only once the provider
    // has been added.
    async before({ platform }, providerId) {
      const groups = withPersonalList(readUserPreferences({}), 'moviesFavoriteGroups', providerId, [
        'ES | Drama',
      ])
      await platform.preferences.set(userPreferencesKey, JSON.stringify(groups))
      // Prevents the one-off reset at the first start, which would delete the favourite group above.
      await platform.preferences.set('telvane.dev_reset_personal_library_state_once.v1', true)
    },
  })
}, 90_000)

afterEach(() => window.close())
afterAll(async () => {
  await closeBrowser()
  await player.stop()
  await world.close()
})

const text = (name: string | RegExp) => window.getByText(name, { exact: true })
const target = (label: string) => window.locator(`[data-focus="${label}"]`)
const screen = () => target('explore_screen')
/**
 * Counts since the world started, so tests compare it with an earlier value instead of expecting
 * an absolute number.
 */
const askedModel = () => world.requests.filter(({ address }) => address.includes(':generateContent')).length

async function openSection(device: keyof typeof screens) {
  window = await openWindow(player.address, device)
  await text('DESCUBRIR').tap(patience)
  await screen().waitFor(patience)
}

/** Simulates switching to another program and back. */
const leaveAndComeBack = () =>
  window.evaluate(() => {
    // The order matters: the page first loses focus and then regains it. `document.hasFocus` is
    // replaced before each event, so a handler that asks it gets an answer that fits the event.
    for (const [type, hasFocus] of Object.entries({ blur: false, focus: true })) {
      document.hasFocus = () => hasFocus
      globalThis.dispatchEvent(new Event(type))
    }
  })

test('failed titles can be retried, the user’s own open immediately, and any others lead back here', async () => {
  const unowned = { id: 99, title: 'Nadie lo tiene' }
  // Every film now recommends one title that no provider has, which the end of this test needs.
  world.spoil('/recommendations', { body: JSON.stringify({ results: [unowned] }) })
  const restore = world.spoil('/metadata/3/discover', { status: 503 })
  await openSection('phone')
  await text('No se pudieron cargar las películas.').waitFor(patience)
  // Must come before the retry, which would otherwise get the 503 again.
  restore()
  await text('Reintentar').tap()
  await text(/Películas de Acción · 18/).waitFor(patience)
  await screen().getByText('✓', { exact: true }).first().waitFor(patience)

  await text('Familia y documental').tap()
  // A long press opens the menu with the favourite button, whereas a tap would choose the genre.
  await (await fingerOn(window)).hold(target('genre_Infantil'))
  await target('favorite_genre_Infantil').tap()
  await text('SERIES').tap()
  // The genre was marked under films, yet the series show it too.
  await text(/Series de Infantil/).waitFor(patience)
  await text('CINE').tap()
  const film = screen().getByText('Niebla sur', { exact: true })
  await film.tap(patience)
  await text('REPRODUCIR').waitFor(patience)

  await text('Nadie lo tiene').tap(patience)
  await text('Buscar en IA').tap()
  // Going back from the search returns to the film's page, where `REPRODUCIR` is visible again.
  await screen().getByTitle('Volver').tap(patience)
  await text('REPRODUCIR').waitFor()
})

test('a tablet shows titles by genre, and keeps the query and its results when rotated', async () => {
  await openSection('tablet')
  await text('Descubrir').tap()
  await target('chip_Comedia').tap()
  await screen().locator('[data-focus="Ciudad sin martes"]').tap(patience)
  await text('Desde IA').waitFor(patience)
  await window.keyboard.press('Escape')
  await text('Desde IA').waitFor({ state: 'detached' })
  await text('Buscar').tap()
  await text('Películas de tus grupos').waitFor(patience)
  await window.getByPlaceholder(/^Canal/).fill('orilla')
  await window.keyboard.press('Enter')
  await text('Orilla TV').waitFor(patience)
  await target('results_live').tap()
  await text('Orilla TV').waitFor({ state: 'detached' })
  // A portrait size stands for the rotation. The count and the query must survive the change of
  // layout.
  await window.setViewportSize({ width: 700, height: 1080 })
  await text(/TV EN VIVO · 1/).waitFor()
  expect(await window.getByPlaceholder('Filtrar...').inputValue()).toBe('orilla')
})

test('asks for a key, offers a copied one once, then uses it for at most three searches a minute', async () => {
  await openSection('phone')
  await text(/^IA no disponible\. Añade tu clave/).waitFor(patience)
  // Without these permissions the browser would refuse both the test's writing and the page's
  // reading of the clipboard.
  await window.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await window.evaluate(key => navigator.clipboard.writeText(key), world.model.key)
  await leaveAndComeBack()
  await text('Vincular').tap(patience)
  await text('IA ACTIVA').waitFor(patience)
  await text('Clave API vinculada correctamente').waitFor({ state: 'detached' })
  // The key is still in the clipboard on this second return, and the check for `Vincular` below
  // proves that it is not offered again.
  await leaveAndComeBack()
  const field = window.getByPlaceholder('Filtrar...')
  const before = askedModel()
  // Four different phrases within a minute: the first three reach the model and the fourth meets
  // the pause, hence `before + 3`.
  for (const phrase of ['algo de miedo', 'wxw', 'xwx', 'wwx']) {
    await field.fill(phrase)
    await field.press('Enter')
    // The field is disabled during a search, so the next phrase has to wait until it is enabled
    // again.
    await expect.poll(() => field.isEnabled()).toBe(true)
  }
  await text(/Gemini descansa/).waitFor()
  await text('IA EN PAUSA').waitFor()
  expect(askedModel()).toBe(before + 3)
  expect(await text('Vincular').count()).toBe(0)
  // A phrase that was already searched still gets its results during the pause.
  await field.fill('algo de miedo')
  await field.press('Enter')
  await text('Resultados para "algo de miedo"').waitFor(patience)
})

test('records speech and has the model transcribe it if the browser has no speech service', async () => {
  // Saves the key over a direct connection, so this test does not depend on the clipboard steps
  // above.
  const { device, close } = await connectToDevice(player.address)
  await device.search.saveUserGeminiKey(world.model.key)
  close()
  // The process id keeps parallel runs from overwriting each other's file.
  const sound = join(tmpdir(), `telvane-speech-${process.pid}.wav`)
  // A second of sound, then silence.
  execFileSync('ffmpeg', ['-y', '-f', 'lavfi', '-i', 'sine=f=300:d=1,apad=pad_dur=9', sound], {
    stdio: 'ignore',
  })
  // Needs a browser of its own, because the fake microphone can be set only when Chromium starts.
  // `%noloop` plays the file once; otherwise the tone would return and the silence would not last.
  const browser = await chromium.launch({
    executablePath: '/usr/bin/chromium',
    args: [
      '--use-fake-ui-for-media-stream',
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-audio-capture=${sound}%noloop`,
    ],
  })
  onTestFinished(() => browser.close())
  window = await (await browser.newContext({ ...screens.phone, locale: 'es-ES' })).newPage()
  // Runs before the page's own scripts, so they find no speech service from the start.
  await window.addInitScript(() => Object.assign(globalThis, { webkitSpeechRecognition: undefined }))
  await window.goto(player.address)
  await text('DESCUBRIR').tap(patience)
  const before = askedModel()
  // Forced, because the button's animation never stops.
  await target('explore_microphone').tap({ force: true })
  await screen().getByText('Resultados para "Órbita baja"').waitFor(patience)
  expect(askedModel()).toBeGreaterThan(before)
})

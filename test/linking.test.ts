/*
 * Tests how a phone, a TV and the web pages of a shared service hand lists and keys to each other
 * by means of short codes. The main group runs once for each entry of `sharedClouds`, and its
 * tests are skipped where that service isn't available. `start` gives each test players with a
 * signed-in user, and whatever must be shut down later is put into `endings`. The last test stands
 * outside the group, because its player runs without a shared service.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { askDevice, closeBrowser, openWindow, screens, startPlayer } from './player'
import { closedHasGone, remoteOf } from './remoteControl'
import { type SharedCloud, sharedClouds } from './sharedClouds'
import { startWorld, type World } from './world'

/**
 * Made up for the test. The settings later show only its beginning, as `AIza…`.
 */
const key = `AIza${'k'.repeat(30)}`
let world: World
let cloud: SharedCloud
const endings: (() => Promise<unknown>)[] = []

beforeAll(async () => {
  world = await startWorld()
})

const endAll = async () => {
  // `splice(0)` empties the array as it hands over the entries, so that nothing is ended twice
  // when this runs after each group and again at the end of the file. The entries are ended one
  // after the other, in the order they were added.
  for (const end of endings.splice(0)) await end()
}
afterAll(async () => {
  await closeBrowser()
  // Stops the player of the last test, which starts after the group has already cleaned up.
  await endAll()
  await world.close()
})

/** Starts a player without a list and signs in a new user, on the shared service by default. */
async function start(device: 'phone' | 'tv', args = ['--cloud', cloud.address]) {
  // The default for `args` is worked out at each call, so it uses the service of the group that is
  // running. A test without a service has to pass its own list, even an empty one.
  const player = await startPlayer({ device, args, env: world.environment })
  // Registered before the sign-in, so that the player is stopped even if that fails. It also
  // raises the number in the name below, which keeps users of one service apart: with all tests
  // run, the names begin with tv1, phone2, phone5 and tv6, as the camera test adds two endings of
  // its own.
  endings.push(player.stop)
  await askDevice(player.address, async ({ account }) => {
    const { uid, email } = await account.registerWithEmail(
      `${device}${endings.length}@example.com`,
      'un secreto',
      device,
    )
    await account.acceptResponsibleUse(email, uid)
  })
  return player
}

/** Opens the settings, skipping the screen that asks for a list. */
async function openSettings(window: Page) {
  await window.getByText('Explorar sin lista').last().click()
  await window.getByRole('dialog').getByText('Entrar', { exact: true }).click()
  await window.getByText('Ajustes', { exact: true }).last().click()
}

/**
 * The settings use the visible title as the focus name, so one helper finds rows, fields and
 * dialog buttons alike.
 */
const row = (window: Page, title: string) => window.locator(`[data-focus="${title}"]`)
/**
 * The code is shown in two halves, and the dot between them isn't part of it: `ABC·234` becomes
 * `ABC234`.
 */
const shownCode = async (window: Page) =>
  (await window.locator('output', { hasText: /^\w{3}·?\w{3}$/ }).innerText()).replace('·', '')

describe.each(sharedClouds)('through $name', ({ isHere, start: startCloud }) => {
  const tried = test.skipIf(!isHere)
  beforeAll(async () => {
    if (isHere) cloud = await startCloud()
  }, 600_000)
  afterAll(async () => {
    // Players are stopped while the service they are connected to still runs.
    await endAll()
    if (isHere) await cloud.stop()
  })

  tried('a list typed on a phone opens on the TV, where OK is the only key needed', async () => {
    const { address } = await start('tv')
    const tv = await openWindow(address, 'tv')
    const { press, focusComesTo, go } = remoteOf(tv)
    await focusComesTo('auth_add_from_mobile')
    await go('Enter', 'pairing_back')
    const first = await shownCode(tv)
    // Going back withdraws the code, and opening the screen again gets another one. The countdown
    // from just under ten minutes shows that it is new.
    await go('Backspace', 'auth_add_from_mobile')
    await go('Enter', 'pairing_back')
    await tv.getByText(/^Expira en 09:\d\d$/).waitFor()

    const phone = await openWindow(`${cloud.pages}/vincular`, 'phone')
    const enter = async (code: string) => {
      await phone.getByLabel('Código que muestra tu TV').fill(code)
      await phone.getByText('Continuar').tap()
    }
    // Waits until the TV has withdrawn its first code.
    const answer = async () => (await fetch(`${cloud.pages}/vincular?code=${first}`)).status
    await expect.poll(answer, { interval: 1000 }).toBe(404)
    await enter(first)
    await phone.getByText('Ninguna TV muestra este código.').waitFor()
    // The code is accepted in lower case too.
    await enter((await shownCode(tv)).toLowerCase())
    await phone.getByText('Cuenta Xtream').tap()
    const { server, user, password } = world.account
    await phone.getByLabel('Servidor').fill(server)
    await phone.getByLabel('Usuario').fill(user)
    const send = phone.locator('form.xtream button')
    await send.tap()
    // The browser itself refuses to send the form without a password and moves the focus to the
    // empty field, so nothing has left the phone yet.
    expect(await phone.getByLabel('Contraseña').evaluate(field => field.matches(':invalid:focus'))).toBe(true)
    await phone.getByLabel('Contraseña').fill(password)
    await send.tap()
    await phone.getByText('Lista enviada').waitFor()
    // Neither the code nor the typed account may end up in the address of the page.
    expect(phone.url()).toBe(`${cloud.pages}/vincular`)

    // The TV goes on by itself once the list arrives, without another key.
    await tv.getByText('En vivo', { exact: true }).first().waitFor()
    await press('ArrowDown')
    await phone.close()
    await tv.close()
    const [list] = await askDevice(address, ({ data }) => data.getAllProviders())
    // No name was typed on the phone, so the list gets this one. The status shows that its import
    // has finished as well.
    expect(list).toMatchObject({ name: 'Lista TV', isActive: true, lastSyncStatus: 'ok' })
  })

  tried(
    'a phone confirms a television’s page by scanning its code, or by typing it if there is no camera',
    async () => {
      const { address } = await start('phone')
      const television = await openWindow(`${cloud.pages}/tv`, 'tv')
      const folder = mkdtempSync(join(tmpdir(), 'telvane-camera-'))
      endings.push(async () => rmSync(folder, { recursive: true }))
      const seen = join(folder, 'seen')
      // The picture holds the code that this page shows right now, so the page must stay open
      // until the phone has scanned it.
      await television.screenshot({ path: `${seen}.png` })
      // Repeats the still picture for one second at 10 frames a second. Chromium can play such a
      // Motion JPEG file as its fake camera.
      const picture = ['-loop', '1', '-i', `${seen}.png`, '-t', '1', '-r', '10', '-pix_fmt', 'yuvj420p']
      execFileSync('ffmpeg', ['-v', 'error', ...picture, `${seen}.mjpeg`])

      const window = await openWindow(address, 'phone')
      await openSettings(window)
      await row(window, 'Vincular Smart TV').tap()
      await window.getByText('Escanear QR de la TV').tap()
      // The ordinary test browser has no camera to offer, which covers typing the code first.
      await window.getByText('No se puede usar la cámara. Escribe el código.').waitFor()
      const submit = row(window, 'Vincular TV')
      // Letters become capitals, and the dot and the dash are dropped. The four characters left
      // are too few for a code of six, so the button stays disabled.
      await row(window, 'transfer_code').fill('abc·2-')
      expect([
        await row(window, 'transfer_code').inputValue(),
        await submit.getAttribute('aria-disabled'),
      ]).toEqual(['ABC2', 'true'])
      await row(window, 'transfer_code').fill('ABC234')
      await submit.tap()
      await window.getByText('Código no encontrado.').waitFor()
      await window.close()

      // Needs a browser of its own, because the fake camera can only be set up by switches at
      // launch.
      const withCamera = await chromium.launch({
        executablePath: '/usr/bin/chromium',
        args: [
          '--use-fake-ui-for-media-stream',
          '--use-fake-device-for-media-stream',
          `--use-file-for-fake-video-capture=${seen}.mjpeg`,
        ],
      })
      endings.push(() => withCamera.close())
      const phone = await (await withCamera.newContext({ ...screens.phone, locale: 'es-ES' })).newPage()
      await phone.goto(address)
      await openSettings(phone)
      await row(phone, 'Vincular Smart TV').tap()
      await phone.getByText('Escanear QR de la TV').tap()
      // Nothing is typed or confirmed here: recognising the code in the picture is enough.
      await phone.getByText('¡TV vinculada!').waitFor()
      const news = television.frameLocator('iframe')
      await news.getByText('TV vinculada').waitFor()

      // The news is in a frame, but the form it opens belongs to the page around it.
      await news.getByText('Añadir una lista').click()
      await television.getByLabel('Dirección de la lista').fill(world.playlistUrl)
      await television.getByLabel('Nombre de la lista').first().fill('Desde la tele')
      await television.locator('form.m3u button').click()
      await television.getByText('Lista guardada.').waitFor()
      await phone.close()
      const lists = await askDevice(address, async ({ account, data }) => {
        // Fetches what was saved on the web page. The list isn't sent to the player directly.
        await account.importWebCreatedProviders()
        return data.getAllProviders()
      })
      expect(lists.map(({ name }) => name)).toEqual(['Desde la tele'])
    },
  )

  tried('the phone sends a key to the TV, which keeps it if no new one arrives', async () => {
    const phonePlayer = await start('phone')
    const tvPlayer = await start('tv')
    const phone = await openWindow(phonePlayer.address, 'phone')
    await openSettings(phone)
    await row(phone, 'Configurar clave API').tap()
    // The spaces around the key stand for careless pasting and mustn't keep it from being
    // accepted.
    await phone.getByRole('dialog').getByRole('textbox').fill(` ${key} `)
    await row(phone, 'Activar IA').tap()
    await phone.getByText('✓ IA activada. Gemini potenciará tus búsquedas.').waitFor()
    await closedHasGone(phone)
    await row(phone, 'Configurar clave API').tap()
    // This choice is expected only now that the phone has a key to send.
    await row(phone, 'Enviar clave a mi TV').tap()

    const tv = await openWindow(tvPlayer.address, 'tv')
    const { press, go, focusComesTo } = remoteOf(tv)
    await openSettings(tv)
    await tv.getByText('Inteligencia Artificial').first().click()
    await row(tv, 'Configurar clave API').focus()
    await press('Enter')
    await tv.getByText(/^Código válido por 0[23]:\d\d$/).waitFor()
    await row(phone, 'transfer_code').fill((await shownCode(tv)).toLowerCase())
    await row(phone, 'dialog_Enviar').tap()
    await phone.getByText('✓ Clave enviada.').waitFor()
    await focusComesTo('Listo')
    // After closing the dialog, the focus returns to the row that opened it, as a remote has no
    // other way to find its place.
    await go('Enter', 'Configurar clave API')

    // Starts a second transfer and leaves it before a key arrives. The key from the first must
    // still be there.
    await press('Enter')
    await row(tv, 'Actualizar clave desde móvil').focus()
    await press('Enter')
    await tv.getByText('Esperando confirmación desde el móvil…').waitFor()
    await go('Backspace', 'Configurar clave API')
    await tv.getByText('Clave guardada en este dispositivo (AIza…).').waitFor()
  })
})

test('a player with its own service hides the options that need a shared one', async () => {
  const { address } = await start('tv', [])
  const tv = await openWindow(address, 'tv')
  // With a shared service, the focus starts on the option to add a list from a phone. Waiting for
  // it here also makes sure that the screen is complete before the next line checks for an
  // absence.
  await remoteOf(tv).focusComesTo('auth_add_list')
  expect(await tv.getByText('QR desde móvil').count()).toBe(0)
  await openSettings(tv)
  await tv.getByText('Inteligencia Artificial').first().click()
  await row(tv, 'Configurar clave API').click()
  // No phone can send the key, so the TV asks for it.
  await tv.getByText('Pegar clave API (AIza…)').waitFor()
})

import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { newProvider } from '../src/core/catalogue'
import { askDevice, closeBrowser, openWindow, type screens } from './player'
import { closedHasGone, remoteOf } from './remoteControl'
import { startForViewer } from './viewer'
import { startWorld, type World } from './world'
import { madeStreams } from './world/madeStreams'

let world: World
const endings: (() => Promise<unknown>)[] = []

beforeAll(async () => {
  world = await startWorld()
})

afterAll(async () => {
  await closeBrowser()
  for (const end of endings) await end()
  await world.close()
})

async function start(options: Parameters<typeof startForViewer>[1]) {
  const player = await startForViewer(world.account, options)
  endings.push(player.stop)
  return player
}

/** A window that shows the settings. */
async function openSettings(address: string, device: keyof typeof screens = 'phone') {
  const window = await openWindow(address, device)
  await tab(window, 'Ajustes').tap()
  return window
}

const tab = (window: Page, name: string) => window.getByText(name, { exact: true }).last()
const row = (window: Page, title: string) => window.locator(`[data-focus="${title}"]`)
const told = (window: Page, text: string) => window.getByText(text, { exact: true }).first().waitFor()

/** Answers the PIN dialog, in both fields when there are two. */
async function enterPin(window: Page, pin: string) {
  const dialog = window.getByRole('dialog').last()
  await dialog.locator('input').first().waitFor()
  for (const field of await dialog.locator('input').all()) await field.fill(pin)
  await dialog.getByText('Aceptar').tap()
  await closedHasGone(window)
}

test('a PIN is made once, and only who knows it can change it or switch it off', async () => {
  const { address } = await start({ device: 'phone' })
  const window = await openSettings(address)
  const lock = row(window, 'Bloqueo de reproducción +18')
  await lock.tap()
  await window.getByRole('dialog').getByText('Cancelar').tap()
  await closedHasGone(window)
  expect(await lock.getAttribute('aria-checked')).toBe('false')

  await lock.tap()
  await enterPin(window, '1234')
  await told(window, 'Control parental activado')
  await row(window, 'Cambiar PIN').tap()
  await enterPin(window, '9999')
  await told(window, 'PIN incorrecto')
  expect(await window.getByRole('dialog').count()).toBe(0)
  await row(window, 'Cambiar PIN').tap()
  await enterPin(window, '1234')
  await enterPin(window, '5678')
  await told(window, 'PIN actualizado')

  await lock.tap()
  await enterPin(window, '1234')
  await told(window, 'PIN incorrecto')
  expect(await lock.getAttribute('aria-checked')).toBe('true')
  await lock.tap()
  await enterPin(window, '5678')
  await told(window, 'Control parental desactivado')
  await lock.tap()
  expect(await window.getByRole('dialog').count()).toBe(0)
  await expect.poll(() => lock.getAttribute('aria-checked')).toBe('true')

  await row(window, 'Usar Biometría (huella / Face ID)').tap()
  await told(window, 'Biometría no disponible')
  await window.close()
})

test('the settings are locked before anything of them shows, and again when they were left', async () => {
  const { address } = await start({ device: 'phone', env: { TELVANE_DEVICE_CODE: '4711' } })
  let window = await openSettings(address)
  await row(window, 'Bloqueo de reproducción +18').tap()
  await enterPin(window, '1234')
  await row(window, 'Usar Biometría (huella / Face ID)').tap()
  await enterPin(window, '4711')
  await told(window, 'Activa: protege Ajustes y contenido adulto')
  await window.close()

  // The last section comes back by itself.
  window = await openWindow(address, 'phone')
  const settings = window.getByText('Color de la app')
  const dialog = window.getByRole('dialog')
  await dialog.getByText('Cancelar').tap()
  await closedHasGone(window)
  expect(await settings.count()).toBe(0)
  await window.getByText('Desbloquear').tap()
  await enterPin(window, '4711')
  await settings.waitFor()

  await tab(window, 'INICIO').tap()
  const firstSeen = window.evaluate(
    () =>
      new Promise(resolve => {
        const look = () => {
          const seen = /Ajustes protegidos|Color de la app/.exec(document.body.innerText)
          if (seen) resolve(seen[0])
          else requestAnimationFrame(look)
        }
        look()
      }),
  )
  await tab(window, 'Ajustes').tap()
  expect(await firstSeen).toBe('Ajustes protegidos')
  await dialog.waitFor()
  await window.close()
})

test('without the device’s own lock the PIN opens the settings, so nobody is shut out', async () => {
  const { address } = await start({
    device: 'phone',
    async before({ platform }) {
      await platform.preferences.set('telvane.user_preferences.v1', '{"biometricEnabled":true}')
      await platform.parentalPin.set('1234')
    },
  })
  const window = await openSettings(address)
  await enterPin(window, '9999')
  await told(window, 'PIN incorrecto')
  await told(window, 'Ajustes protegidos')
  await window.getByText('Desbloquear').tap()
  await enterPin(window, '1234')
  await window.getByText('Color de la app').waitFor()
  await window.close()

  await askDevice(address, ({ platform }) => platform.parentalPin.remove())
  const without = await openSettings(address)
  await without.getByText('Color de la app').waitFor()
  await without.close()
})

test('lists are used, changed and deleted, down to the last one', async () => {
  const { address } = await start({
    device: 'phone',
    async before({ data }) {
      await data.saveProvider(newProvider({ isM3u: true, name: 'Pueblo', m3uUrl: world.playlistUrl }))
    },
  })
  const window = await openSettings(address)
  const choose = async (name: string) => {
    await window.getByRole('dialog').last().getByText(name, { exact: true }).tap()
    await closedHasGone(window)
  }
  const openOptions = async (index: number) => {
    await row(window, 'Gestionar listas').tap()
    await window.getByLabel('Acciones de lista').nth(index).tap()
  }
  await told(window, 'Lista activa: Casa')
  await window.getByText(/^Expira en \d+ días \(31\/12\/2030\)$/).waitFor()

  await row(window, 'Cambiar lista').tap()
  await choose('Pueblo')
  await window.getByText('Lista activa: Pueblo').nth(1).waitFor()
  expect(await window.getByRole('dialog').count()).toBe(0)

  await openOptions(1)
  await choose('Editar')
  await window.getByLabel('Nombre').fill('Casa nueva')
  await choose('Guardar')
  await told(window, 'Lista Xtream actualizada')

  await openOptions(0)
  await choose('Borrar')
  await choose('Borrar')
  await told(window, 'Lista M3U eliminada')
  await told(window, 'Lista activa: Casa nueva')
  await openOptions(0)
  await choose('Borrar')
  await choose('Borrar')
  await told(window, 'No hay listas guardadas')
  await row(window, 'Añadir nueva lista').tap()
  await told(window, 'Configura tu proveedor IPTV')
  await window.close()
})

test('what was watched is forgotten, and pictures by the device and the browser alike', async () => {
  const { address } = await start({
    device: 'phone',
    async before({ data, platform }, providerId) {
      await platform.preferences.set('telvane.dev_reset_personal_library_state_once.v1', true)
      const film = { providerId, type: 'movie', name: 'Ártica', streamId: 'http://tv.example/1.mp4' } as const
      await data.saveWatchProgress({ ...film, position: 600, duration: 3000 })
    },
  })
  const window = await openSettings(address)
  const picture = `/artwork?${new URLSearchParams({ url: `${world.origin}/art/posters/artica.jpg`, width: '80' })}`
  const isKept = () =>
    window.evaluate(
      address =>
        fetch(address, { cache: 'only-if-cached', mode: 'same-origin' }).then(
          ({ ok }) => ok,
          () => false,
        ),
      picture,
    )
  await window.evaluate(async address => void (await (await fetch(address)).blob()), picture)
  expect(await isKept()).toBe(true)
  await row(window, 'Limpiar caché').tap()
  await window.getByRole('dialog').getByText('Aceptar').tap()
  await told(window, 'Caché eliminada')
  expect(await isKept()).toBe(false)

  await row(window, 'Limpiar historial').tap()
  await window.getByRole('dialog').getByText('Eliminar').tap()
  await told(window, 'Historial de reproducción')
  await window.close()
  const history = await askDevice(address, async ({ database, data }) => {
    await database.init()
    return data.getRecentWatchHistory()
  })
  expect(history).toEqual([])
})

test('an account goes after two questions, and the sign-in comes', async () => {
  const { address } = await start({ device: 'phone' })
  const window = await openSettings(address)
  const answer = async (text: string) => {
    await window.getByRole('dialog').last().getByText(text, { exact: true }).tap()
    await closedHasGone(window)
  }
  await row(window, 'Eliminar cuenta').tap()
  await answer('Sí, eliminar')
  await answer('Cancelar')
  await told(window, 'vera@correo.example')
  await row(window, 'Eliminar cuenta').tap()
  await answer('Sí, eliminar')
  await answer('Eliminar definitivamente')
  await window.getByLabel('Correo electrónico').waitFor()
  expect(await askDevice(address, ({ account }) => account.currentUser())).toBeNull()
  await window.close()
})

test('the hint in the player leads to its switches, and what is switched there counts at once', async () => {
  await madeStreams('movie/2002.mkv')
  const { address } = await start({
    device: 'phone',
    before: ({ platform }) => platform.preferences.set('telvane.user_preferences.v1', '{"pipEnabled":false}'),
  })
  const window = await openWindow(address, 'phone')
  await window.getByRole('button', { name: 'Pelis', exact: true }).tap()
  const films = window.locator('[data-focus=movies_screen]')
  await films.getByLabel('ALL').tap()
  await films.locator('[data-focus=groups_close]').tap()
  await films.locator('[data-index]').getByText('ES - Nueve inviernos (2019)', { exact: true }).last().tap()
  await films.getByText('MÁS DETALLES').tap()
  await window.getByText('REPRODUCIR', { exact: true }).last().tap()
  const hint = window.getByText('PiP desactivado en Ajustes')
  await hint.dispatchEvent('click')

  const settings = window.locator('[data-focus^=page_]').last()
  const pip = settings.locator('[data-focus="Picture in Picture (PiP)"]')
  await expect.poll(async () => (await pip.boundingBox())?.y).toBeLessThan(500)
  await pip.tap()
  await settings.getByLabel('Volver').tap()
  await closedHasGone(window)
  expect(await hint.count()).toBe(0)
  await window.close()
})

test('the remote walks through the menu, into a section and back, and finds its place again', async () => {
  const { address } = await start({ device: 'tv' })
  const window = await openWindow(address, 'tv')
  const { go, press, focusComesTo } = remoteOf(window)
  await focusComesTo('tv_tab_0')
  await go('ArrowRight', ...[1, 2, 3, 4, 5, 6].map(tab => `tv_tab_${tab}`))
  await go('ArrowDown', 'settings_sec_0', 'settings_sec_1')
  await told(window, 'Color de la app')
  await go('ArrowRight', 'preset_quorClassic', 'preset_quorAmber')
  await go('ArrowLeft', 'preset_quorClassic', 'settings_sec_1')
  await go('ArrowRight', 'preset_quorClassic')
  await go('ArrowDown', 'preset_emeraldNight')
  const accent = () => window.evaluate(() => document.documentElement.style.getPropertyValue('--accent'))
  await press('Enter')
  await expect.poll(accent).toBe('#47B08A')
  await press('Backspace')
  await focusComesTo('tv_tab_6')
  await go('ArrowDown', 'preset_emeraldNight')
  await go('ArrowLeft', 'settings_sec_1')
  await go('ArrowDown', ...[2, 3, 4, 5, 6, 7, 8].map(entry => `settings_sec_${entry}`))
  await press('ArrowDown')
  await focusComesTo('settings_sec_8')
  await window.close()
})

/*
 * Drives the settings through real browser windows on a simulated phone, and checks the outcome in
 * the window or directly in the device's stores through `askDevice`. One world and one phone are
 * started up front and shared, so the tests depend on their order: PIN, preferences, lists and the
 * signed-in account pass from one to the next. Where a test needs a different device, with a lock
 * code or a remote, it starts a player of its own and stops it at the end. Small helpers find
 * tabs, rows and texts, and answer whichever dialog is on top.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { newProvider } from '../src/core/catalog'
import { userPreferencesKey } from '../src/core/userPreferences'
import { askDevice, closeBrowser, openWindow } from './player'
import { closedHasGone, remoteOf } from './remoteControl'
import { startForViewer } from './viewer'
import { startWorld, type World } from './world'
import { madeStreams } from './world/madeStreams'

type Player = Awaited<ReturnType<typeof startForViewer>>

/**
 * Storage key of the remembered tracks. It's filled before the first test and must be gone after
 * the history has been cleared.
 */
const chosenTracksKey = 'telvane.chosen_tracks.v1'

let world: World
/** A player on a device without a lock code, which is the default. */
let phone: Player

// The world comes before the player, because the player signs in with the world's account. The
// limit of three minutes covers making the stream and starting both.
beforeAll(async () => {
  await madeStreams('movie/2002.mkv')
  world = await startWorld()
  phone = await startForViewer(world.account, {
    device: 'phone',
    async before({ data, platform }, providerId) {
      // Runs the one-off reset now, because the first start would otherwise run it and delete the records below.
      await data.clearPersonalLibraryRecords(false)
      // Picture in Picture starts switched off, because a later test follows the hint that appears
      // in the player while it's off.
      await platform.preferences.set(userPreferencesKey, '{"pipEnabled":false}')
      // A list of JSON texts, each a pair of a title and the tracks chosen for it. The title is
      // that of the film saved below.
      await platform.preferences.set(chosenTracksKey, [
        '["Ártica",{"audio":{"language":"spa","title":"Latino"}}]',
      ])
      const film = { providerId, type: 'movie', name: 'Ártica', streamId: 'http://tv.example/1.mp4' } as const
      // Stopped at 600 of 3000, a fifth of the film, so there is a history record for the clearing
      // test to remove.
      await data.saveWatchProgress({ ...film, position: 600, duration: 3000 })
      // A second list next to "Casa", which stays the active one. The test of the lists needs two
      // to switch between.
      await data.saveProvider(newProvider({ isM3u: true, name: 'Pueblo', m3uUrl: world.playlistUrl }))
    },
  })
}, 180_000)

// Ends things in the reverse order of their use: the windows, then the player they show, then the
// world the player loads from.
afterAll(async () => {
  await closeBrowser()
  await phone.stop()
  await world.close()
})

/** Opens a window with the settings. If they were open last, the window shows them without a tap. */
async function openSettings(address: string) {
  const window = await openWindow(address, 'phone')
  const settings = tab(window, 'Ajustes')
  // The tab can be seen even while the settings themselves are locked. This helper therefore
  // doesn't wait for any content, and its callers can go on to answer a PIN dialog.
  await settings.waitFor()
  if ((await settings.getAttribute('aria-current')) !== 'true') await settings.tap()
  return window
}

const tab = (window: Page, name: string) => window.getByRole('button', { name, exact: true })
/**
 * The title is quoted inside the selector, so titles with spaces, brackets or a slash work as they
 * are.
 */
const row = (window: Page, title: string) => window.locator(`[data-focus="${title}"]`)
/**
 * Takes the first match, because Playwright refuses to wait on a locator that fits several
 * elements. It returns a promise, so it checks nothing unless awaited.
 */
const shown = (window: Page, text: string) => window.getByText(text, { exact: true }).first().waitFor()

/** Presses a button in the topmost dialog or sheet, which then closes. */
async function answer(window: Page, text: string) {
  await window.getByRole('dialog').last().getByText(text, { exact: true }).tap()
  // Without this wait, the next call could find the dialog that is still closing as the last one,
  // and tap into it.
  await closedHasGone(window)
}

/** Enters the PIN in the dialog: twice, if there is a second field for repeating it. */
async function enterPin(window: Page, pin: string) {
  const dialog = window.getByRole('dialog').last()
  // `all()` below doesn't wait: on a dialog that isn't there yet it would return an empty list,
  // and no PIN would be entered.
  await dialog.locator('input').first().waitFor()
  for (const field of await dialog.locator('input').all()) await field.fill(pin)
  // A wrong PIN closes the dialog too, and is reported outside it. So this also works for PINs
  // that are meant to fail.
  await answer(window, 'Aceptar')
}

test('a PIN is created once, and is then needed to change it or switch it off', async () => {
  const window = await openSettings(phone.address)
  const lock = row(window, 'Bloqueo de reproducción +18')
  await lock.tap()
  // Cancelling must neither create a PIN nor leave the switch on.
  await answer(window, 'Cancelar')
  expect(await lock.getAttribute('aria-checked')).toBe('false')

  await lock.tap()
  await enterPin(window, '1234')
  await shown(window, 'Control parental activado')
  await row(window, 'Cambiar PIN').tap()
  await enterPin(window, '9999')
  await shown(window, 'PIN incorrecto')
  // Changing the PIN asks for the current one first. After a wrong one, the dialog for the new PIN
  // must not follow.
  expect(await window.getByRole('dialog').count()).toBe(0)
  await row(window, 'Cambiar PIN').tap()
  await enterPin(window, '1234')
  // This is the second dialog, the one for the new PIN. `enterPin` fills in as many fields as it
  // finds there.
  await enterPin(window, '5678')
  await shown(window, 'PIN actualizado')

  // The first PIN has been replaced, so it must fail now and leave the switch on.
  await lock.tap()
  await enterPin(window, '1234')
  await shown(window, 'PIN incorrecto')
  expect(await lock.getAttribute('aria-checked')).toBe('true')
  await lock.tap()
  await enterPin(window, '5678')
  await shown(window, 'Control parental desactivado')
  // Switching off keeps the PIN. Switching on again therefore needs no dialog, which the count
  // below confirms.
  await lock.tap()
  await expect.poll(() => lock.getAttribute('aria-checked')).toBe('true')
  expect(await window.getByRole('dialog').count()).toBe(0)

  await row(window, 'Usar Biometría (huella / Face ID)').tap()
  await shown(window, 'Biometría no disponible')
  await window.close()
})

test('the settings are locked before any of them show, and again after leaving them', async () => {
  // This device has a lock code that differs from the PIN created below. Unlocking with it later
  // shows that the device is asked, not the parental control.
  const player = await startForViewer(world.account, {
    device: 'phone',
    env: { TELVANE_DEVICE_CODE: '4711' },
  })
  let window = await openSettings(player.address)
  await row(window, 'Bloqueo de reproducción +18').tap()
  await enterPin(window, '1234')
  await row(window, 'Usar Biometría (huella / Face ID)').tap()
  await enterPin(window, '4711')
  await shown(window, 'Activa: protege Ajustes y contenido adulto')
  await window.close()

  // A new window opens the last section, here the settings.
  window = await openWindow(player.address, 'phone')
  const settings = window.getByText('Color de la app')
  await answer(window, 'Cancelar')
  // `answer` has already waited for the dialog to go, so this looks at what is behind it after
  // cancelling: the locked page, without the settings.
  expect(await settings.count()).toBe(0)
  await window.getByText('Desbloquear').tap()
  await enterPin(window, '4711')
  await settings.waitFor()

  await tab(window, 'INICIO').tap()
  // Not awaited here, because the watching must begin before the tap on the tab. It looks once per
  // animation frame and keeps the first of the two texts to appear, so settings that showed up for
  // just a moment before the lock would still be caught.
  const firstSeen = window.evaluate(
    () =>
      new Promise(resolve => {
        const look = () => {
          const seen = /Ajustes protegidos|Color de la app/.exec(document.body.textContent)
          if (seen) resolve(seen[0])
          else requestAnimationFrame(look)
        }
        look()
      }),
  )
  await tab(window, 'Ajustes').tap()
  expect(await firstSeen).toBe('Ajustes protegidos')
  // After leaving the section, entering it asks for the code again without a tap on the unlock
  // button.
  await window.getByRole('dialog').waitFor()
  await window.close()
  await player.stop()
})

test('without a device lock, the PIN opens the settings, and without a PIN they open immediately', async () => {
  await askDevice(phone.address, async ({ platform }) => {
    // This replaces the whole record of preferences. It repeats the setting for Picture in
    // Picture, because the test of the hint still relies on it being off.
    await platform.preferences.set(userPreferencesKey, '{"biometricEnabled":true,"pipEnabled":false}')
    await platform.parentalPin.set('1234')
  })
  const window = await openSettings(phone.address)
  await enterPin(window, '9999')
  await shown(window, 'PIN incorrecto')
  // A wrong PIN leaves the page locked, and the question has to be opened again with the button.
  await shown(window, 'Ajustes protegidos')
  await window.getByText('Desbloquear').tap()
  await enterPin(window, '1234')
  await shown(window, 'Color de la app')
  await window.close()

  // The protection stays switched on in the preferences, but with neither a lock code nor a PIN
  // there is nothing left to ask for, so the settings open.
  await askDevice(phone.address, ({ platform }) => platform.parentalPin.remove())
  const withoutPin = await openSettings(phone.address)
  await shown(withoutPin, 'Color de la app')
  await withoutPin.close()
})

test('clears the viewing history, and the pictures cached by the device and the browser', async () => {
  const window = await openSettings(phone.address)
  const source = `${world.origin}/art/posters/artica.jpg`
  const picture = `/artwork?${new URLSearchParams({ url: source, width: '80' })}`
  // `only-if-cached` answers from the browser's cache without using the network, and is allowed
  // just for requests to the same origin. A picture that isn't cached gives a rejection or a
  // response that isn't ok, and both count as false.
  const isKept = () =>
    window.evaluate(
      address =>
        fetch(address, { cache: 'only-if-cached', mode: 'same-origin' }).then(
          ({ ok }) => ok,
          () => false,
        ),
      picture,
    )
  // Reads the body to its end, so that the complete picture can be cached. `void` drops the blob,
  // which couldn't be passed back to the test in a useful form.
  await window.evaluate(async address => void (await (await fetch(address)).blob()), picture)
  // Without this check, the `false` after clearing would prove nothing.
  expect(await isKept()).toBe(true)
  await row(window, 'Limpiar caché').tap()
  await answer(window, 'Aceptar')
  await shown(window, 'Caché eliminada')
  expect(await isKept()).toBe(false)

  await row(window, 'Limpiar historial').tap()
  await answer(window, 'Eliminar')
  await shown(window, 'Historial de reproducción')
  await window.close()
  const left = await askDevice(phone.address, async ({ database, data, platform }) => {
    await database.init()
    return [await data.getRecentWatchHistory(), (await platform.preferences.all())[chosenTracksKey]]
  })
  // The remembered tracks have to be gone as an entry, not just be an empty list.
  expect(left).toEqual([[], undefined])
})

test('the hint in the player leads to its settings, where changes apply immediately', async () => {
  const window = await openWindow(phone.address, 'phone')
  await tab(window, 'Pelis').tap()
  const films = window.locator('[data-focus=movies_screen]')
  await films.getByLabel('ALL', { exact: true }).tap()
  await films.locator('[data-focus=groups_close]').tap()
  await films.locator('[data-index]').getByText('Nueve inviernos', { exact: true }).last().tap()
  await films.getByText('MÁS DETALLES').tap()
  await window.getByText('REPRODUCIR', { exact: true }).last().tap()
  const hint = window.getByText('PiP desactivado en Ajustes')
  // Sends the click straight to the element, without Playwright's checks that it is visible, still
  // and not covered.
  await hint.dispatchEvent('click')

  const settings = window.locator('[data-focus^=page_]').last()
  const pip = settings.locator('[data-focus="Picture in Picture (PiP)"]')
  // The row must have been scrolled up to less than 500 pixels from the top. Until it has a box,
  // `y` is undefined, the comparison fails and the poll tries again.
  await expect.poll(async () => (await pip.boundingBox())?.y).toBeLessThan(500)
  await pip.tap()
  await settings.getByLabel('Volver').tap()
  await closedHasGone(window)
  // The film is still open from before, so the player must have noticed the changed preference
  // without a restart.
  expect(await hint.count()).toBe(0)
  await window.close()
})

test('lists can be selected, edited and deleted, down to the last one', async () => {
  const window = await openSettings(phone.address)
  // Opens the actions of a list by its position in the sheet. Here 0 is "Pueblo" and 1 is "Casa".
  // Once "Pueblo" is deleted, the renamed "Casa" moves up to 0.
  const openOptions = async (index: number) => {
    await row(window, 'Gestionar listas').tap()
    await window.getByLabel('Acciones de lista').nth(index).tap()
  }
  await shown(window, 'Lista activa: Casa')
  // The number of days depends on when the test runs, so just the date is fixed.
  await window.getByText(/^Expira en \d+ días \(31\/12\/2030\)$/).waitFor()

  await row(window, 'Cambiar lista').tap()
  await answer(window, 'Pueblo')
  await shown(window, 'Lista activa: Pueblo')
  // No dialog may be left when the recording starts, or its text could become the first one
  // recorded.
  await expect.poll(() => window.getByRole('dialog').count()).toBe(0)

  // Records the texts of the progress dialog: it must not return to its first message while it closes.
  const progress = await window.evaluateHandle(() => {
    const texts: string[] = []
    const note = () => texts.push(document.querySelector('[role=dialog]')?.textContent ?? '')
    new MutationObserver(note).observe(document.body, { subtree: true, childList: true })
    return texts
  })
  await row(window, 'Recargar lista activa').tap()
  await shown(window, 'Lista recargada: Pueblo')
  const texts = (await progress.jsonValue()).filter(Boolean)
  expect(texts[0]).toContain('Conectando al servidor…')
  expect(texts.at(-1)).not.toContain('Conectando al servidor…')
  await closedHasGone(window)

  await openOptions(1)
  await answer(window, 'Editar')
  await window.getByLabel('Nombre').fill('Casa nueva')
  await answer(window, 'Guardar')
  await shown(window, 'Lista Xtream actualizada')

  await openOptions(0)
  await answer(window, 'Borrar')
  // The first tap chooses the action, this one confirms it.
  await answer(window, 'Borrar')
  await shown(window, 'Lista M3U eliminada')
  await shown(window, 'Lista activa: Casa nueva')
  await openOptions(0)
  await answer(window, 'Borrar')
  await answer(window, 'Borrar')
  await shown(window, 'No hay listas guardadas')
  await row(window, 'Añadir nueva lista').tap()
  await window.getByLabel('Nombre de la lista').waitFor()
  await window.getByRole('checkbox').waitFor()
  await window.close()
})

test('deleting a second account requires the PIN, and keeps the data of the first', async () => {
  // The previous test deleted the lists, so the first account gets a new one here. The result is
  // kept for comparison after the second account is gone.
  const lists = await askDevice(phone.address, async ({ database, data }) => {
    await database.init()
    await data.saveProvider(newProvider({ isM3u: true, name: 'Pueblo', m3uUrl: world.playlistUrl }))
    return data.getAllProviders()
  })
  await (await openSettings(phone.address)).close()
  await askDevice(phone.address, async ({ account, platform }) => {
    await account.signOut()
    const { uid, email } = await account.registerWithEmail('leo@correo.example', 'un secreto', 'phone')
    // With the declaration accepted here, the next window goes straight to the player.
    await account.acceptResponsibleUse(email, uid)
    await platform.parentalPin.set('1234')
    await platform.preferences.set(userPreferencesKey, '{"parentalControlEnabled":true,"pipEnabled":false}')
  })
  const window = await openSettings(phone.address)
  await row(window, 'Eliminar cuenta').tap()
  await enterPin(window, '9999')
  await shown(window, 'PIN incorrecto')
  // A wrong PIN ends the attempt, so the deletion starts again from its row.
  await row(window, 'Eliminar cuenta').tap()
  await enterPin(window, '1234')
  await answer(window, 'Sí, eliminar')
  await answer(window, 'Eliminar definitivamente')
  await window.getByLabel('Correo electrónico').waitFor()
  await window.close()
  await askDevice(phone.address, async ({ account, data, platform }) => {
    const idsOf = (providers: typeof lists) => providers.map(({ id }) => id)
    expect(idsOf(await data.getAllProviders())).toEqual(idsOf(lists))
    // The PIN belongs to the device rather than to the deleted account.
    expect(await platform.parentalPin.exists()).toBe(true)
    // Prepares the last test on this phone: parental control is off again, so no PIN is asked for,
    // and the first account is signed in.
    await platform.preferences.set(userPreferencesKey, '{"pipEnabled":false}')
    await account.signInWithEmail('vera@correo.example', 'un secreto')
  })
})

test('deletes an account after two confirmations, then shows the sign-in', async () => {
  const window = await openSettings(phone.address)
  await row(window, 'Eliminar cuenta').tap()
  await answer(window, 'Sí, eliminar')
  await answer(window, 'Cancelar')
  // Cancelling the second confirmation must leave the account signed in, with its address still on
  // show.
  await shown(window, 'vera@correo.example')
  await row(window, 'Eliminar cuenta').tap()
  await answer(window, 'Sí, eliminar')
  await answer(window, 'Eliminar definitivamente')
  await window.getByLabel('Correo electrónico').waitFor()
  expect(await window.getByLabel('Correo electrónico').inputValue()).toBe('')
  // Polls, because the sign-in may appear before the lists have been removed.
  await expect.poll(() => askDevice(phone.address, ({ data }) => data.getAllProviders())).toEqual([])
  await window.close()
  expect(await askDevice(phone.address, ({ account }) => account.currentUser())).toBeNull()
})

test('the remote moves through the menu, into a section and back, and returns to its place', async () => {
  const player = await startForViewer(world.account, { device: 'tv' })
  const window = await openWindow(player.address, 'tv')
  const { go, press, focusComesTo } = remoteOf(window)
  await focusComesTo('tv_tab_0')
  // The settings are the last of the seven tabs, numbered 0 to 6.
  await go('ArrowRight', ...[1, 2, 3, 4, 5, 6].map(tab => `tv_tab_${tab}`))
  await go('ArrowDown', 'settings_sec_0', 'settings_sec_1')
  await shown(window, 'Color de la app')
  await go('ArrowRight', 'preset_quorClassic', 'preset_quorAmber')
  // Left from the first preset returns to the menu entry it came from, 1, and not to the top of
  // the menu.
  await go('ArrowLeft', 'preset_quorClassic', 'settings_sec_1')
  await go('ArrowRight', 'preset_quorClassic')
  await go('ArrowDown', 'preset_emeraldNight')
  // Reads the inline style of the root element, so it sees a colour set by script, not one from a
  // style sheet.
  const accent = () => window.evaluate(() => document.documentElement.style.getPropertyValue('--accent'))
  await press('Enter')
  await expect.poll(accent).toBe('#47B08A')
  // Back goes up one level at a time, from the presets to the menu and from there to the tabs.
  // Down then returns to entry 1, the place that was left.
  await go('Backspace', 'settings_sec_1', 'tv_tab_6')
  await go('ArrowDown', 'settings_sec_1')
  await go('ArrowDown', ...[2, 3, 4, 5, 6, 7, 8].map(entry => `settings_sec_${entry}`))
  // Entry 8 is the last, and another Down must keep the focus there instead of wrapping around.
  await press('ArrowDown')
  await focusComesTo('settings_sec_8')
  await window.close()
  await player.stop()
})

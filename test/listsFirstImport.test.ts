/*
 * Adds a first list in two ways: with nothing but the remote on a TV, and by touch on a phone
 * where the first download fails. Each test starts its own world, player and window through one
 * helper, which puts the steps for ending them into a shared array. That array is worked off after
 * each test, and the browser they share is closed at the very end.
 */
import { afterAll, afterEach, expect, test } from 'vitest'
import { askDevice, closeBrowser, openWindow, screens, startPlayer } from './player'
import { remoteOf } from './remoteControl'
import { startWorld } from './world'

const endings: (() => unknown)[] = []
afterEach(async () => {
  // Taking the items out with splice leaves the array empty, so no step runs again after the next
  // test. Reversed, the window's context closes first, then the player stops, and the world it
  // used goes last.
  for (const end of endings.splice(0).reverse()) await end()
})
afterAll(closeBrowser)

/** Somebody who has signed in and has no list yet. */
async function startWithoutList(device: keyof typeof screens) {
  const world = await startWorld()
  // Each ending is added right after its start, so whatever is already running is still ended if a
  // later step throws.
  endings.push(() => world.close())
  const player = await startPlayer({ device })
  endings.push(() => player.stop())
  await askDevice(player.address, async ({ account }) => {
    const user = await account.registerWithEmail('vera@correo.example', 'marea2024', 'test')
    await account.acceptResponsibleUse(user.email, user.uid)
  })
  const window = await openWindow(player.address, device)
  endings.push(() => window.context().close())
  return {
    world,
    window,
    seesShell: () =>
      window
        .getByText(/^inicio$/i)
        .first()
        .waitFor(),
    /** The only list, and how many channels it has. */
    storedList: () =>
      askDevice(player.address, async ({ data }) => {
        // Anything after the first list ends up in `others`, so a duplicate from a repeated import
        // fails the check below.
        const [list, ...others] = await data.getAllProviders()
        expect(others).toEqual([])
        return { ...list!, channels: (await data.countStreamsByType(list!.id)).live }
      }),
  }
}

test('on the TV an account is added with the remote alone, and the player opens with its channels', async () => {
  const { world, window, seesShell, storedList } = await startWithoutList('tv')
  const { account } = world.messy
  const { focusComesTo, go, write } = remoteOf(window)
  await focusComesTo('auth_add_list')
  await go('Enter', 'dialog_Entiendo y acepto')
  await go('Enter', 'Nombre de la lista')
  await write('Casa de Vera')
  await go('ArrowDown', 'auth_segment_m3u')
  await go('ArrowRight', 'auth_segment_xtream')
  await window.keyboard.press('Enter')
  await go('ArrowDown', 'Servidor')
  await write(account.server)
  await go('ArrowDown', 'Usuario')
  await write(account.user)
  await go('ArrowDown', 'Contraseña')
  await write(account.password)
  await go('ArrowDown', 'auth_form_explore', 'auth_form_save')
  await window.keyboard.press('Enter')
  await window.getByText('canales live importados').waitFor()
  await seesShell()

  const list = await storedList()
  // Matching leaves out the fields that aren't named here, so the channel count is checked
  // separately.
  expect(list).toMatchObject({ name: 'Casa de Vera', isActive: true, legalAcceptedVersion: 3 })
  expect(list.channels).toBeGreaterThan(10)
})

test('on a phone a list that fails leaves the form as it was, and comes in when its server is back', async () => {
  const { world, window, seesShell, storedList } = await startWithoutList('phone')
  const address = `${world.playlistUrl}?username=vera&password=secreto`
  await window.getByLabel('Nombre de la lista').fill('Pueblo')
  await window.getByLabel('URL de la lista M3U').fill(address)
  await window.getByRole('checkbox').tap()
  // Just one request gets the 500. The second tap on the save button therefore downloads the real
  // playlist without any need to restore the server.
  world.spoil('evening.m3u', { status: 500, times: 1 })
  const save = window.getByText('Guardar e importar')
  await save.tap()
  await window.getByText('No se pudo importar la lista.').waitFor()
  await window.setViewportSize(screens.tablet.viewport)
  await window.getByText('Añade tu lista IPTV').waitFor()
  // The whole address must still be there, including the part after the question mark that carries
  // the account.
  expect(await window.getByLabel('URL de la lista M3U').inputValue()).toBe(address)

  await save.tap()
  await seesShell()
  expect(await storedList()).toMatchObject({ name: 'Pueblo', lastSyncStatus: 'ok' })
})

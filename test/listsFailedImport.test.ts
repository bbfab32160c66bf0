/*
 * Takes a new user through adding an account while the server fails once, with one world and one
 * phone-sized player for the whole run. The form is filled partly from the clipboard, survives an
 * HTTP 500 and a change of layout, and is then saved again unchanged. At the end the stored list
 * is read on the device, not from the screen.
 */
import { afterAll, expect, test } from 'vitest'
import { askDevice, closeBrowser, openWindow, screens, startPlayer } from './player'
import { startWorld } from './world'

const world = await startWorld()
// Without a display, the player uses the browser's clipboard instead of the desktop's.
const player = await startPlayer({ device: 'phone', env: { DISPLAY: '', WAYLAND_DISPLAY: '' } })
afterAll(async () => {
  await closeBrowser()
  await player.stop()
  await world.close()
})

test('keeps the form if the first import fails, and imports the list once the server is back', async () => {
  await askDevice(player.address, async ({ account }) => {
    const user = await account.registerWithEmail('vera@correo.example', 'marea2024', 'test')
    await account.acceptResponsibleUse(user.email, user.uid)
  })
  const window = await openWindow(player.address, 'phone')
  await window.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const { server, user, password } = world.messy.account
  await window.getByText('Xtream', { exact: true }).tap()
  // Simulates a user who copies the server's address in another program and returns.
  await window.evaluate(async copied => {
    await navigator.clipboard.writeText(copied)
    // The replaced hasFocus gives answers that match the two events, so code that asks for the
    // focus while handling them isn't contradicted by the real window.
    document.hasFocus = () => false
    dispatchEvent(new Event('blur'))
    document.hasFocus = () => true
    dispatchEvent(new Event('focus'))
  }, server)
  await window.getByText('Pegado automático en servidor').waitFor()
  await window.getByLabel('Nombre de la lista').fill('Pueblo')
  await window.getByLabel('Usuario').fill(user)
  await window.getByLabel('Contraseña').fill(password)
  await window.getByRole('checkbox').tap()

  // Only one request fails: the first tap on the save button meets the 500, and the second gets
  // the server's usual answer.
  world.spoil('player_api.php', { status: 500, times: 1 })
  const save = window.getByText('Guardar e importar')
  await save.tap()
  await window.getByText('Error HTTP 500 al autenticar.').waitFor()
  // Rotating the device changes the layout but keeps the form.
  await window.setViewportSize(screens.tablet.viewport)
  await window.getByText('Añade tu lista IPTV').waitFor()
  expect(await window.getByLabel('Contraseña').inputValue()).toBe(password)

  await save.tap()
  await window
    .getByText(/^inicio$/i)
    .first()
    .waitFor()
  const list = await askDevice(player.address, async ({ data }) => {
    const lists = await data.getAllProviders()
    // Exactly one list, so the failed first attempt must not have left a second one behind.
    expect(lists).toHaveLength(1)
    return data.getProviderById(lists[0]!.id)
  })
  expect(list).toMatchObject({ name: 'Pueblo', isActive: true, xtreamPassword: password })
})

/*
 * Plays through the first start of the app as a new user: registering, accepting the declaration,
 * adding a list and reaching the player, by touch and with a remote. Further tests cover a sign-in
 * without a connection and one through an identity provider. Each test starts its own player and,
 * where needed, its own world. Whatever has to be closed is put into `endings` as soon as it
 * exists, and is ended after the test even if that fails.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, afterEach, expect, test } from 'vitest'
import { askDevice, closeBrowser, openWindow, type screens, startPlayer } from './player'
import { remoteOf } from './remoteControl'
import { startWorld } from './world'

type DeviceKind = keyof typeof screens

const email = 'vera@correo.example'
const password = 'un secreto'

/**
 * Work to do after the current test, in the order in which things were opened.
 */
const endings: (() => Promise<unknown> | unknown)[] = []
afterEach(async () => {
  // `splice(0)` empties the list, so nothing is carried over into the next test. Going backwards
  // stops a player before its data folder is removed and its world is closed.
  for (const end of endings.splice(0).reverse()) await end()
})
afterAll(closeBrowser)

async function start(device: DeviceKind, options: Parameters<typeof startPlayer>[0] = {}) {
  const player = await startPlayer({ device, ...options })
  // A test may stop its player earlier as well, as the restart below does, so `stop` can be called
  // twice.
  endings.push(() => player.stop())
  return player
}

/**
 * The label is written in different cases, depending on the shell. The pattern must fit the whole
 * text, so that longer texts containing the word don't count.
 */
const seesShell = (page: Page) =>
  page
    .getByText(/^inicio$/i)
    .first()
    .waitFor()

/** Checks that the list was imported. Ignores series, because playlists have one item per episode instead. */
const seesItemsOf = (address: string) =>
  askDevice(address, async ({ data }) => {
    // A missing active list makes the next line throw, which fails the test as intended.
    const provider = (await data.getActiveProvider())!
    const { live, movie } = await data.countStreamsByType(provider.id)
    expect([provider.name, live, movie]).toEqual(['Casa', 23, 27])
  })

async function openWorld() {
  const world = await startWorld()
  endings.push(() => world.close())
  return world
}

test.each(['phone', 'tablet'] as const)(
  'on a %s, a new user registers, accepts the declaration and adds a list, and the next start opens the player',
  async device => {
    const world = await openWorld()
    const data = mkdtempSync(join(tmpdir(), 'telvane-test-'))
    // Registered before the player is started. As the endings run backwards, the folder is removed
    // after the player using it has stopped.
    endings.push(() => rmSync(data, { recursive: true, force: true, maxRetries: 10 }))
    const player = await start(device, { data })
    const page = await openWindow(player.address, device)

    await page.getByRole('tab', { name: 'Registrarse' }).tap()
    await page.getByLabel('Correo electrónico').fill(email)
    await page.getByLabel('Contraseña', { exact: true }).fill(password)
    // Differs from the password on purpose, to see the form refuse it and stay open.
    await page.getByLabel('Confirmar contraseña').fill('otro secreto')
    await page.getByText('Crear cuenta', { exact: true }).tap()
    await page.getByText('Las contraseñas no coinciden.').waitFor()
    // Tab skips the eye button in the password field. The right arrow key moves to it, and the left one back.
    await page.getByLabel('Contraseña', { exact: true }).press('End')
    await page.keyboard.press('ArrowRight')
    // Narrows the match to the button that has the focus, so it fails if the arrow key didn't
    // reach it.
    const eye = page.getByLabel('Mostrar').and(page.locator(':focus'))
    expect(await eye.evaluate(eye => getComputedStyle(eye).outlineStyle)).toBe('solid')
    await page.keyboard.press('ArrowLeft')
    // Up and Down move from field to field.
    for (const key of ['ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowUp']) await page.keyboard.press(key)
    // Two steps down and two up cancel each other out, so the focus is back where it started.
    expect(await page.getAttribute(':focus', 'aria-label')).toBe('Contraseña')
    await page.keyboard.press('Tab')
    // Moving into a field with Tab selects its content, so typing replaces the password that
    // didn't match.
    await page.keyboard.type(password)
    await page.keyboard.press('Enter')

    const confirm = page.getByText('He leído y entiendo mi responsabilidad como usuario')
    await confirm.waitFor()
    await page.getByText('EN', { exact: true }).tap()
    await page.getByText('Your sources, your responsibility').waitFor()
    await page.getByText('ES', { exact: true }).tap()
    // The end of the text has to come into view before the declaration can be accepted.
    await page.locator('[data-focus=legal_full_text]').scrollIntoViewIfNeeded()
    await page.getByText('Texto legal revisado — puedes aceptar abajo').waitFor()
    await confirm.tap()
    await page.getByText('Acepto y quiero activar Telvane').tap()

    await page.getByLabel('Nombre de la lista').fill('Casa')
    // The two devices cover the two kinds of list: the phone adds a playlist by its URL, the
    // tablet signs in to an Xtream server.
    if (device === 'phone') {
      await page.getByLabel('URL de la lista M3U').fill(world.playlistUrl)
    } else {
      await page.getByText('Xtream', { exact: true }).tap()
      await page.getByLabel('Servidor').fill(world.account.server)
      await page.getByLabel('Usuario').fill(world.account.user)
      await page.getByLabel('Contraseña').fill(world.account.password)
    }
    await page.getByRole('checkbox', { name: 'Asumo' }).tap()
    await page.getByText('Guardar e importar').tap()
    await seesShell(page)
    // Leaves the player in a section other than the first, so that the next start can show that it
    // was remembered.
    await page.getByText('Pelis', { exact: true }).tap()
    await seesItemsOf(player.address)
    await page.close()

    // The first player must have stopped before another one opens the same data folder.
    await player.stop()
    const restarted = await start(device, { data })
    const next = await openWindow(restarted.address, device)
    await next.locator('[aria-current=true]').getByText('Pelis').waitFor()
  },
)

test('on the TV, a new user can do all of it with the remote, and is greeted at the next sign-in', async () => {
  const { account } = await openWorld()
  const player = await start('tv')
  const page = await openWindow(player.address, 'tv')
  const { press, focusComesTo, write } = remoteOf(page)

  await focusComesTo('login_sign_in_tab')
  // Right and OK switch from signing in to registering, and Down leads into the first field.
  await press('ArrowRight')
  await press('Enter')
  await press('ArrowDown')
  await write(email)
  await press('ArrowDown')
  await write(password)
  await press('ArrowDown')
  await write(password)
  await focusComesTo('login_confirmation')
  await press('ArrowDown')
  await focusComesTo('login_submit')
  await press('Enter')

  await focusComesTo('legal_scroll')
  const reached = () => page.locator('[data-focus=legal_scroll]').evaluate(text => text.scrollTop)
  await press('PageDown')
  await expect.poll(reached).toBeGreaterThan(100)
  // Presses the key again with each attempt, because one PageUp may not reach the top or may still
  // be scrolling when the position is read.
  await expect
    .poll(async () => {
      await press('PageUp')
      return reached()
    })
    .toBe(0)
  // With the text at its top, Up no longer scrolls and leaves it for the choice of language.
  await press('ArrowUp')
  await focusComesTo('legal_lang_es')
  await press('ArrowLeft')
  await press('Enter')
  await page.getByText('I accept and want to activate Telvane').waitFor()
  await press('ArrowDown')
  // Down scrolls the text as long as there is more of it, and then moves on to the checkbox. The
  // number of presses depends on the length of the text, so the loop runs until the focus has left
  // it.
  while (await page.locator('[data-focus=legal_scroll]:focus').count()) {
    await press('ArrowDown')
    await page.waitForTimeout(220)
  }
  await focusComesTo('legal_checkbox')
  await press('ArrowUp')
  await focusComesTo('legal_full_text')
  await press('ArrowDown')
  await focusComesTo('legal_checkbox')
  // Ticks the checkbox, moves down to the button for accepting, and presses it.
  await press('Enter')
  await press('ArrowDown')
  await press('Enter')

  await focusComesTo('auth_add_list')
  await press('Enter')
  await focusComesTo('dialog_Entiendo y acepto')
  await press('Enter')
  await focusComesTo('Nombre de la lista')
  await write('Casa')
  await focusComesTo('Nombre de la lista')
  // Down leads to the choice between the kinds of list, Right and OK select Xtream, and Down goes
  // on to its first field.
  await press('ArrowDown')
  await press('ArrowRight')
  await press('Enter')
  await press('ArrowDown')
  for (const [field, text] of [
    ['Servidor', account.server],
    ['Usuario', account.user],
    ['Contraseña', account.password],
  ] as const) {
    await focusComesTo(field)
    await write(text)
    // Writing must give the focus back to the same field, or the next Down would start from
    // somewhere else.
    await focusComesTo(field)
    await press('ArrowDown')
  }
  // The loop's last Down ends one step before the button for saving.
  await press('ArrowDown')
  await focusComesTo('auth_form_save')
  await press('Enter')

  // Imports take longer on a TV, because they pause between requests to spare the server.
  await page.getByRole('tab', { name: 'Inicio' }).waitFor({ timeout: 60_000 })
  await focusComesTo('tv_tab_0')
  // Goes to tab 1, enters its section and comes back with the first Back. The second Back asks
  // whether to leave, and the OK on "Cancelar" stays.
  await press('ArrowRight')
  await press('ArrowDown')
  await press('Backspace')
  await focusComesTo('tv_tab_1')
  await press('Backspace')
  await focusComesTo('dialog_Cancelar')
  await press('Enter')
  await seesItemsOf(player.address)
  await page.close()

  // Signs out while no window is open. The next window then starts at the sign-in and greets the
  // user with the address the device remembers.
  await askDevice(player.address, device => device.account.signOut())
  const again = await openWindow(player.address, 'tv')
  await again.getByText(`Bienvenido, ${email}`).waitFor()
  await again.close()
}, 120_000)

test('reports a missing connection at the sign-in', async () => {
  // The address leads to a local port without the cloud service, so the sign-in fails because of
  // the connection and not because of the password. No world is needed for that.
  const player = await start('tablet', { args: ['--cloud', 'http://127.0.0.1:9'] })
  const page = await openWindow(player.address, 'tablet')
  await page.getByLabel('Correo electrónico').fill(email)
  await page.getByLabel('Contraseña', { exact: true }).fill(password)
  await page.getByText('Entrar', { exact: true }).tap()
  await page.getByText('Error de red. Comprueba tu conexión.').waitFor()
})

test('users of the identity provider choose their account in a separate window', async () => {
  const world = await openWorld()
  const { client, issuer } = world.identity
  // Both values come from the test world, so the player talks to the world's identity provider
  // instead of the real one.
  const player = await start('tablet', {
    env: { TELVANE_GOOGLE_CLIENT: client, TELVANE_GOOGLE_ISSUER: issuer },
  })
  const page = await openWindow(player.address, 'tablet')
  const google = page.locator('[data-focus=login_google]')

  // The wait has to begin before the tap, or the window could open before anyone listens for it.
  // It isn't awaited until afterwards.
  const opened = page.waitForEvent('popup')
  await google.tap()
  // Closing the window without choosing an account counts as cancelling, and the sign-in must
  // remain usable for the second attempt.
  await (await opened).close()
  await page.getByText('Acceso con Google cancelado.').waitFor()

  const openedAgain = page.waitForEvent('popup')
  await google.tap()
  await (await openedAgain).getByText('Eva Marín').click()
  // The chosen account is new to the app, so the declaration comes next, just as after registering
  // with an email address.
  await page.getByText('He leído y entiendo mi responsabilidad como usuario').waitFor()
})

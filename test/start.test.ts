import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, afterEach, expect, test } from 'vitest'
import { newProvider } from '../src/core/catalogue'
import { closeBrowser, connectToDevice, openWindow, type screens, startPlayer } from './player'
import { startWorld } from './world'

type DeviceKind = keyof typeof screens

const email = 'vera@correo.example'
const password = 'un secreto'

const endings: (() => Promise<unknown> | unknown)[] = []
afterEach(async () => {
  for (const end of endings.splice(0).reverse()) await end()
})
afterAll(closeBrowser)

async function start(device: DeviceKind, options: Parameters<typeof startPlayer>[0] = {}) {
  const player = await startPlayer({ device, ...options })
  endings.push(() => player.stop())
  return player
}

/** What somebody did before the test begins, through the line of a window. */
async function before(
  address: string,
  work: (device: Awaited<ReturnType<typeof connectToDevice>>['device']) => Promise<unknown>,
) {
  const { device, close } = await connectToDevice(address)
  await work(device)
  close()
}

const storeList = (address: string) =>
  before(address, async device => {
    await device.database.init()
    const list = { isM3u: true, name: 'Faro', m3uUrl: 'http://127.0.0.1:9/lista.m3u' }
    await device.data.saveProvider(newProvider(list))
  })

const focusOf = (page: Page) =>
  page.evaluate(() => (document.activeElement as HTMLElement | null)?.dataset.focus ?? '')

/** The remote: presses keys and waits for where they lead. */
function remoteOf(page: Page) {
  const press = async (key: string, times = 1) => {
    for (let time = 0; time < times; time++) await page.keyboard.press(key)
  }
  const focused = (label: string) => expect.poll(() => focusOf(page), { timeout: 15_000 }).toBe(label)
  return {
    press,
    focused,
    async write(text: string) {
      await press('Enter')
      await focused('text_entry')
      await page.keyboard.type(text)
      await press('Enter')
    },
  }
}

const seesShell = (page: Page) =>
  page
    .getByText(/^inicio$/i)
    .first()
    .waitFor()

test.each(['phone', 'tablet'] as const)(
  'on a %s someone makes an account, accepts the declaration, and the next start leads straight in',
  async device => {
    const data = mkdtempSync(join(tmpdir(), 'telvane-test-'))
    endings.push(() => rmSync(data, { recursive: true, force: true }))
    const player = await start(device, { data })
    await storeList(player.address)
    const page = await openWindow(player.address, device)

    await page.getByRole('tab', { name: 'Registrarse' }).tap()
    await page.getByLabel('Correo electrónico').fill(email)
    await page.getByLabel('Contraseña', { exact: true }).fill(password)
    await page.getByLabel('Confirmar contraseña').fill('otro secreto')
    await page.getByText('Crear cuenta', { exact: true }).tap()
    await page.getByText('Las contraseñas no coinciden.').waitFor()
    await page.getByLabel('Confirmar contraseña').fill(password)
    await page.keyboard.press('Enter')

    const confirm = page.getByText('He leído y entiendo mi responsabilidad como usuario')
    await confirm.waitFor()
    await page.getByText('EN', { exact: true }).tap()
    await page.getByText('Your sources, your responsibility').waitFor()
    await page.getByText('ES', { exact: true }).tap()
    await page.locator('[data-focus=legal_full_text]').scrollIntoViewIfNeeded()
    await page.getByText('Texto legal revisado — puedes aceptar abajo').waitFor()
    await confirm.tap()
    await page.getByText('Acepto y quiero activar Telvane').tap()
    await seesShell(page)
    await page.close()

    await player.stop()
    const restarted = await start(device, { data })
    await seesShell(await openWindow(restarted.address, device))
  },
)

test('on the TV all of it is done with the remote; who signs out is greeted at the next sign-in', async () => {
  const player = await start('tv')
  await storeList(player.address)
  const page = await openWindow(player.address, 'tv')
  const { press, focused, write } = remoteOf(page)

  await focused('login_sign_in_tab')
  await press('ArrowRight')
  await press('Enter')
  await press('ArrowDown')
  await write(email)
  await press('ArrowDown')
  await write(password)
  await press('ArrowDown')
  await write(password)
  await focused('login_confirmation')
  await press('ArrowDown')
  await focused('login_submit')
  await press('Enter')

  await focused('legal_scroll')
  await press('ArrowUp')
  await focused('legal_lang_es')
  await press('ArrowLeft')
  await press('Enter')
  await page.getByText('I accept and want to activate Telvane').waitFor()
  await press('ArrowDown')
  while ((await focusOf(page)) === 'legal_scroll') {
    await press('ArrowDown')
    await page.waitForTimeout(220)
  }
  await focused('legal_checkbox')
  await press('Enter')
  await press('ArrowDown')
  await press('Enter')
  await seesShell(page)
  await page.close()

  await before(player.address, device => device.account.signOut())
  const again = await openWindow(player.address, 'tv')
  await again.getByText(`Bienvenido, ${email}`).waitFor()
  await again.close()
})

test('a sign-in without a connection says so', async () => {
  const player = await start('tablet', { args: ['--cloud', 'http://127.0.0.1:9'] })
  const page = await openWindow(player.address, 'tablet')
  await page.getByLabel('Correo electrónico').fill(email)
  await page.getByLabel('Contraseña', { exact: true }).fill(password)
  await page.getByText('Entrar', { exact: true }).tap()
  await page.getByText('Error de red. Comprueba tu conexión.').waitFor()
})

test('who has an account with the identity provider picks it in a window of its own', async () => {
  const world = await startWorld()
  endings.push(() => world.close())
  const { client, issuer } = world.identity
  const player = await start('tablet', {
    env: { TELVANE_GOOGLE_CLIENT: client, TELVANE_GOOGLE_ISSUER: issuer },
  })
  const page = await openWindow(player.address, 'tablet')
  const google = page.locator('[data-focus=login_google]')

  const opened = page.waitForEvent('popup')
  await google.tap()
  await (await opened).close()
  await page.getByText('Acceso con Google cancelado.').waitFor()

  const openedAgain = page.waitForEvent('popup')
  await google.tap()
  await (await openedAgain).getByText('Eva Marín').click()
  await page.getByText('He leído y entiendo mi responsabilidad como usuario').waitFor()
})

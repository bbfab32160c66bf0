import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { openGallery } from '../scripts/gallery.mjs'
import { closeBrowser, openWindow, type screens } from './player'
import { closedHasGone, remoteOf } from './remoteControl'

let gallery: Awaited<ReturnType<typeof openGallery>>
beforeAll(async () => {
  gallery = await openGallery()
})
afterAll(async () => {
  await closeBrowser()
  await gallery.close()
})

let shown: Page
afterEach(() => shown.context().close())

async function open(device: keyof typeof screens, section: string) {
  const page = await openWindow(`${gallery.address}?${new URLSearchParams({ device, section })}`, device)
  shown = page
  await page.locator('section').first().waitFor()
  return page
}

const focused = (page: Page) => page.evaluate(() => document.activeElement?.getAttribute('data-focus'))

test.each([
  ['phone', 'emeraldNight', 'en'],
  ['tablet', 'crimsonDark', 'es'],
  ['tv', 'platinumNoir', 'en'],
] as const)('on a %s in %s, every building block fits the window', async (device, preset, language) => {
  const problems: string[] = []
  const page = await openWindow('about:blank', device)
  shown = page
  page.on('pageerror', error => problems.push(error.message))
  page.on('console', message => message.type() === 'error' && problems.push(message.text()))
  await page.goto(`${gallery.address}?${new URLSearchParams({ device, preset, language })}`)
  await page.locator('section').last().waitFor()
  const tooWide = await page.evaluate(() =>
    [...document.querySelectorAll('section')]
      .filter(s => s.scrollWidth > s.clientWidth + 1)
      .map(s => s.dataset.section),
  )
  expect([problems, tooWide]).toEqual([[], []])
})

test('a tile distinguishes OK from holding OK, and one press never does both', async () => {
  const page = await open('tv', 'Tiles')
  await page.locator('[data-focus=tile_0]').focus()
  await page.keyboard.down('Enter')
  expect(await page.getByText(/^on[A-Z]/).count()).toBe(0)
  await page.keyboard.up('Enter')
  await page.getByText('onSelect').waitFor()

  await page.keyboard.down('Enter')
  await page.getByText('onLongPressDefault').waitFor()
  await page.keyboard.up('Enter')
  await page.waitForTimeout(100)
  expect(await page.getByText('onSelect').count()).toBe(0)
})

test('a group row does nothing when the focus leaves while a key is held', async () => {
  const page = await open('tv', 'Rows')
  const row = page.locator('[data-focus=row_1]')
  await row.focus()
  await page.keyboard.down('ArrowLeft')
  expect(await row.getAttribute('data-pressed')).toBe('')
  await page.locator('[data-focus=row_0]').focus()
  await page.waitForTimeout(700)
  await page.keyboard.up('ArrowLeft')
  expect([await row.getAttribute('data-pressed'), await page.getByText(/^on[A-Z]/).count()]).toEqual([
    null,
    0,
  ])

  await page.keyboard.down('ArrowLeft')
  await page.getByText('onLeftLongPress').waitFor()
  await page.keyboard.up('ArrowLeft')
  await page.keyboard.press('ArrowLeft')
  await page.getByText('onLeft', { exact: true }).waitFor()
})

test('the filter row warns while OK is held, and Escape clears immediately', async () => {
  const page = await open('tv', 'Rows')
  const row = page.locator('[data-focus=row_4]')
  await row.focus()
  await page.keyboard.down('Enter')
  await row.getByText('Suelta para borrar…').waitFor()
  await page.keyboard.up('Enter')
  await page.getByText('onSelect').waitFor()
  await page.keyboard.press('Escape')
  await page.getByText('onClear').waitFor()
})

test('text is entered in a dialog on the TV, and leaving it changes nothing', async () => {
  const page = await open('tv', 'Entry')
  const field = page.locator('[data-focus="Nombre de la lista"]')
  const dialog = page.getByRole('dialog')
  const { press } = remoteOf(page)
  const write = async (text: string, leaveWith: string) => {
    await press('Enter')
    await dialog.getByRole('textbox').waitFor()
    await page.keyboard.type(text)
    await press(leaveWith)
    await dialog.waitFor({ state: 'detached' })
  }
  await field.focus()
  await write('Casa de Vera', 'Enter')
  await write(' y Leo', 'Escape')
  expect([await field.innerText(), await focused(page)]).toEqual([
    expect.stringMatching(/Casa de Vera$/),
    'Nombre de la lista',
  ])
})

test('shows an icon instead of a missing picture, and the picture if it arrives later', async () => {
  const page = await open('tv', 'Tiles')
  const tile = page.locator('[data-focus=tile_6]')
  let serverAnswers = false
  await page.route('**/artwork?*', route =>
    serverAnswers ? route.continue() : route.fulfill({ status: 503 }),
  )
  await page.reload()
  await tile.locator('svg').first().waitFor()
  expect(await tile.getByText('El relojero de Umbría').filter({ visible: true }).count()).toBe(1)
  serverAnswers = true
  await tile.locator('img[data-shown]').waitFor()
})

test('a new PIN can be entered with the arrow keys of the remote, and must be repeated correctly', async () => {
  const page = await open('tv', 'Live')
  const { press, focusComesTo, go } = remoteOf(page)
  const dialog = page.getByRole('dialog')
  await page.locator('[data-focus="PIN nuevo"]').focus()
  await press('Enter')
  await focusComesTo('pin')
  // OK moves the focus from the field to the on-screen digits.
  await go('Enter', 'digit_1')
  await go('ArrowUp', 'pin_repeated', 'pin')
  await page.keyboard.type('258')
  await page.getByText('Aceptar').click()
  await page.getByText('El PIN debe tener exactamente 4 dígitos').waitFor()

  await page.locator('[data-focus=digit_1]').focus()
  await press('Enter', 'Enter', 'Enter')
  await go('ArrowRight', 'digit_2')
  await press('Enter', '3')
  const fields = () =>
    dialog.locator('input').evaluateAll(all => all.map(each => (each as HTMLInputElement).value))
  expect(await fields()).toEqual(['2581', '1123'])
  await go('ArrowDown', 'digit_8', 'pin_accept')
  await press('Enter')
  await page.getByText('Los PINs no coinciden').waitFor()

  await dialog.locator('input').last().fill('2581')
  await press('Enter')
  await page.getByText('2581').waitFor()
})

test('the device reports too many wrong codes', async () => {
  const page = await open('phone', 'Live')
  const enter = async (code: string) => {
    await closedHasGone(page)
    await page.getByRole('dialog').locator('input').fill(code)
    await page.keyboard.press('Enter')
  }
  await page.getByText('Huella').click()
  await enter('1111')
  await page.getByPlaceholder('Código incorrecto').waitFor()
  await enter('2580')
  await page.getByText('success').waitFor()
  await page.getByText('Huella').click()
  await enter('2222')
  await page.getByText('lockedOut').waitFor()
})

test('the remote manages group filters: around the list, on to the buttons and back', async () => {
  const page = await open('tv', 'Groups')
  const { press, focusComesTo, go } = remoteOf(page)
  const openManager = async () => {
    await page.locator('[data-focus="Gestionar filtros"]').focus()
    await press('Enter')
    await focusComesTo('gf_inc_0')
  }
  await openManager()
  await go('ArrowUp', 'gf_inc_3')
  await go('ArrowRight', 'gf_exc_3', 'gf_exc_3')
  await press('Enter')
  await go('ArrowUp', 'gf_exc_2')
  await press('Enter')
  await page.getByText('Activos: 1 incluir · 1 excluir').waitFor()
  await go('ArrowDown', 'gf_exc_3', 'gf_save')
  await go('ArrowRight', 'gf_cancel')
  await go('ArrowUp', 'gf_exc_3')
  await go('Backspace', 'gf_save')
  await press('Enter')
  await page.getByText('{"include":["ES"],"exclude":["UK"]}').waitFor()

  await openManager()
  await go('Backspace', 'gf_save')
  await go('ArrowDown', 'gf_clear')
  await press('Enter')
  await focusComesTo('gf_inc_0')
  expect(await page.getByText('Activos:').count()).toBe(0)
  await go('Backspace', 'gf_save')
  await press('Backspace')
  await page.getByText('cancelled').waitFor()
})

test('a filter created from a group replaces the previous one with the same pattern', async () => {
  const page = await open('tv', 'Groups')
  const { press, focusComesTo, go } = remoteOf(page)
  await page.locator('[data-focus=Filtrar]').focus()
  await press('Enter')
  await focusComesTo('gf_Mostrar solo')
  await page.getByLabel('Patrón').fill('es')
  await page.locator('[data-focus="gf_Ocultar"]').focus()
  await press('Enter')
  await go('ArrowDown', 'dialog_Gestionar todos')
  await go('ArrowLeft', 'dialog_Activar filtro')
  await press('Enter')
  await page.getByText('{"include":[],"exclude":["XXX","es"]}').waitFor()
})

test.each([
  ['on a title’s page', 'tv_sd_chip', 'tv_sd_chip0', 'tv_sd_ep', 'tv_sd_ep0', 'tv_sd_ep_39'],
  ['beside the grid', 'tv_series_chip', 'tv_series_chip_0', 'tv_ep', 'tv_series_ep_0', 'tv_series_ep_0'],
])('%s, focusing a season selects it, and its episodes form one long list', async (_, ...labels) => {
  const [chip, firstChip, episode, firstEpisode, afterLast] = labels as [
    string,
    string,
    string,
    string,
    string,
  ]
  const page = await open('tv', 'Seasons')
  const { press, focusComesTo, go } = remoteOf(page)
  await page.locator(`[data-focus=${firstChip}]`).focus()
  await go('ArrowRight', `${chip}_2`)
  await page.getByText('Sin episodios disponibles').waitFor()
  await go('ArrowRight', `${chip}_10`, `${chip}_10`)
  await go('ArrowDown', firstEpisode, `${episode}_1`)
  await page.getByText('Episodio 02').last().waitFor()

  await page.locator(`[data-focus=${firstChip}]`).focus()
  await go('ArrowDown', firstEpisode)
  for (let row = 1; row < 40; row++) await press('ArrowDown')
  await focusComesTo(`${episode}_39`)
  await go('ArrowDown', afterLast)
  await press('Enter')
  await page.getByText('onPlay').waitFor()
})

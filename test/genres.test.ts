import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { closeBrowser, openWindow } from './player'
import { remoteOf } from './remoteControl'
import { startForViewer } from './viewer'
import { startWorld, type World } from './world'

/** Long enough for a busy machine. */
const patience = { timeout: 30_000 }

let world: World
let player: Awaited<ReturnType<typeof startForViewer>>
let page: Page

beforeAll(async () => {
  world = await startWorld()
  player = await startForViewer(world.account, { device: 'tablet', env: world.environment })
}, 120_000)

afterEach(() => page.close())
afterAll(async () => {
  await closeBrowser()
  await player.stop()
  await world.close()
})

async function openTv() {
  page = await openWindow(player.address, 'tablet')
  await page.setViewportSize({ width: 1280, height: 720 })
  const remote = remoteOf(page)
  await remote.focusComesTo('tv_tab_0')
  return remote
}

test('retries a genre that failed to load, and its titles lead to their pages and back', async () => {
  const restore = world.spoil('with_genres=27&', { status: 500 })
  const { go, press, focusComesTo } = await openTv()
  await go('ArrowRight', 'tv_tab_1', 'tv_tab_2', 'tv_tab_3', 'tv_tab_4', 'tv_tab_5')
  await go('ArrowDown', 'tv_ia_movies_tab', 'tv_ia_genre_0')
  await press(...Array(5).fill('ArrowDown'))
  await go('ArrowRight', 'tv_ia_retry')
  await go('ArrowLeft', 'tv_ia_genre_5')
  await go('ArrowRight', 'tv_ia_retry')
  restore()
  await go('Enter', 'tv_ia_grid_0')

  // Back cancels opening the title's page, which takes a moment to load the first time.
  await press('Enter', 'Backspace')
  await press('ArrowRight')
  await focusComesTo('tv_ia_grid_1')
  await page.waitForTimeout(500)
  await go('ArrowLeft', 'tv_ia_grid_0')

  await go('ArrowDown', 'tv_ia_grid_9', 'tv_ia_load_more')
  await go('Enter', 'tv_ia_grid_18')
  await page.getByText('36 títulos · pág. 2/3').waitFor()
  await go('ArrowUp', 'tv_ia_grid_9')
  const name = await page.locator('[data-focus=tv_ia_grid_9]').innerText()
  await go('Enter', 'tv_det_btn_play')
  await page.getByText('✓ En tu catálogo').waitFor(patience)
  await page.getByRole('heading', { name: name.split('\n')[0]! }).waitFor()
  await go('Backspace', 'tv_ia_grid_9', 'tv_ia_movies_tab', 'tv_tab_5')
})

test('a title typed on the TV shows which services have it, and leads to the user’s own copy and back', async () => {
  const { go, press, focusComesTo } = await openTv()
  await go('ArrowDown', 'tv_home_screen')
  await go('BrowserSearch', 'tv_donde_ver_screen')
  // The test browser has no microphone.
  await page.getByText('Voz no disponible').waitFor(patience)
  await press('ArrowRight', 'Enter')
  await focusComesTo('tsi_kb')
  await page.keyboard.type('valle')
  await page.getByRole('dialog').getByText('OK', { exact: true }).click()
  const highlighted = page.locator('[data-focus=tv_donde_ver_screen] [data-highlighted]')
  const cursorComesTo = (text: string | RegExp) => highlighted.filter({ hasText: text }).waitFor(patience)
  // Only matches the copy in the user's list: the search result also shows the year and kind.
  const ownCopy = /^El valle de Orza$/
  await cursorComesTo('El valle de Orza')
  await page.getByText('Suscripción').first().waitFor(patience)
  await press('ArrowRight')
  await cursorComesTo('OK · Abrir')
  await press('ArrowDown', 'ArrowDown')
  await cursorComesTo(ownCopy)
  await go('Enter', 'tv_sd_back')
  await go('Backspace', 'tv_donde_ver_screen')
  await cursorComesTo(ownCopy)
  await press('Backspace')
  await cursorComesTo('El valle de Orza')
  await go('Backspace', 'tv_home_screen')
})

test('on a phone, a title that the user lacks leads to the services that have it', async () => {
  const unknown = { id: 5105, title: 'Zorro de papel', name: 'Zorro de papel', poster_path: null }
  const list = { page: 1, total_pages: 1, results: [unknown] }
  const service = { provider_id: 8, provider_name: 'Netflix', logo_path: '/service-8.png' }
  const offers = { results: { ES: { link: 'https://watch.example/5105', rent: [service] } } }
  world.spoil('/recommendations', { body: JSON.stringify(list) })
  world.spoil('/5105?', { body: JSON.stringify(unknown) })
  world.spoil('/5105/watch/', { body: JSON.stringify(offers) })
  page = await openWindow(player.address, 'phone')
  const tap = (text: string) => page.getByText(text, { exact: true }).last().tap(patience)
  await tap('Más detalles')
  await page.getByText('Disponible en tu proveedor · lista para ver').waitFor(patience)
  await tap('Zorro de papel')
  await page.getByText('No encontrada en tu lista').waitFor(patience)
  await tap('DÓNDE VERLA')
  const sheet = page.getByRole('dialog')
  await sheet.getByText('Netflix').waitFor(patience)
  await sheet.getByText('Alquiler').waitFor()
  await page.keyboard.press('Escape')
  // A single Back leaves both title pages, because the second one has replaced the first.
  await page.getByLabel('Volver').last().tap()
  await expect.poll(() => page.getByText('FICHA CINE').or(page.getByText('FICHA SERIES')).count()).toBe(0)
})

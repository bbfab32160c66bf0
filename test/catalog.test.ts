import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { fingerOn } from './finger'
import { closeBrowser, openWindow } from './player'
import { startForViewer } from './viewer'
import { startWorld, type World } from './world'

let world: World
let player: Awaited<ReturnType<typeof startForViewer>>
let window: Page
let finger: Awaited<ReturnType<typeof fingerOn>>

beforeAll(async () => {
  world = await startWorld()
  player = await startForViewer(world.account, {
    device: 'phone',
    async before({ data, platform }, providerId) {
      // Prevents the one-off reset at the first start, which would delete the records below.
      await platform.preferences.set('telvane.dev_reset_personal_library_state_once.v1', true)
      for (const item of await data.findStreamsPage({ providerId, type: 'live', limit: 2 })) {
        const { type, name, url: streamId } = item
        await data.saveWatchProgress({ providerId, streamId, type, name, position: 5, duration: 0 })
      }
    },
  })
}, 60_000)

afterAll(async () => {
  await closeBrowser()
  await player.stop()
  await world.close()
})

beforeEach(async () => {
  window = await openWindow(player.address, 'phone')
  finger = await fingerOn(window)
  await window.getByText('TV', { exact: true }).first().tap()
  await window.getByLabel('ALL', { exact: true }).tap()
  await groupNamed('ES | Cine y series').waitFor({ timeout: 30_000 })
  return () => window.close()
})

const groupNamed = (name: string) => window.getByText(name, { exact: true })
const shownGroups = () => window.locator('[data-focus^=tv_tile_]').allInnerTexts()
const closePanel = () => window.getByLabel('Cerrar', { exact: true }).tap()

test('swiping a group to the left offers a filter, but only if released far enough out', async () => {
  const group = groupNamed('LATAM | Variedades')
  const dialog = window.getByRole('dialog')
  await finger.drag(group, { x: -50 })
  await finger.drag(group, { x: 150 })
  await finger.drag(group, { x: -150 }, 'touchCancel')
  await finger.drag(group, { x: -20, y: -120 })
  await window.waitForTimeout(300)
  expect(await dialog.count()).toBe(0)

  await finger.drag(group, { x: -150 })
  await dialog.getByText('1 grupos coinciden con este patrón').waitFor()
  await dialog.getByLabel('Patrón').fill('ES ')
  await dialog.getByText('Sin grupos coincidentes').waitFor()
  // The button is disabled: pressing it leaves the dialog open.
  await dialog.getByText('Activar filtro').tap({ force: true })
  await dialog.getByLabel('Patrón').fill('es')
  await dialog.getByText('Ocultar').tap()
  await dialog.getByText('Activar filtro').tap()
  await groupNamed('ES | Cine y series').waitFor({ state: 'detached' })
  await window.getByText('¬es').waitFor()
  await group.waitFor()
  await window.getByText('Quitar', { exact: true }).tap()
  await groupNamed('ES | Cine y series').waitFor()
  expect(await window.locator('[data-focus^=star_][aria-pressed=true]').count()).toBe(0)
})

test('favourite groups can be starred, sorted and swiped away, and the next start shows the first one', async () => {
  const star = (name: string) => window.locator(`[data-focus="star_${name}"]`)
  await star('ES | Deportes').tap()
  await star('ES | Infantil').tap()
  await finger.hold(groupNamed('ES | Noticias'))
  await expect.poll(() => star('ES | Noticias').getAttribute('aria-pressed')).toBe('true')
  await closePanel()

  await window.getByLabel('GRUPOS', { exact: true }).tap()
  const handles = window.locator('[data-drag]')
  await finger.drag(handles.nth(2), { y: -100 })
  await expect.poll(shownGroups).toEqual(['ES | Noticias', 'ES | Deportes', 'ES | Infantil'])
  await finger.drag(groupNamed('ES | Deportes'), { x: 160 })
  await expect.poll(shownGroups).toEqual(['ES | Noticias', 'ES | Infantil'])
  await closePanel()

  await window.reload()
  await window.getByText('Nimbo 24H').waitFor()
  expect(await window.getByLabel('GRUPOS', { exact: true }).getAttribute('aria-pressed')).toBe('true')
})

test('holding a recently watched channel removes it after a confirmation', async () => {
  await closePanel()
  await window.getByLabel('ULTIMO VISTO').tap()
  const channels = window.locator('[data-focus^=live_list_]')
  await expect.poll(() => channels.allInnerTexts()).toEqual(['Orilla TV', 'Mirador HD'])
  const question = window.getByText('¿Quieres ocultar "Orilla TV" de esta sección?')
  await finger.hold(channels.first())
  await question.waitFor()
  await window.getByText('Cancelar').tap()
  await question.waitFor({ state: 'detached' })
  expect(await channels.count()).toBe(2)
  await finger.hold(channels.first())
  await window.getByText('Quitar', { exact: true }).tap()
  await window.getByText('Eliminado de Último visto').waitFor()
  await expect.poll(() => channels.allInnerTexts()).toEqual(['Mirador HD'])
})

test('searches for speech word by word; a second tap ends it, and the cross closes the search', async () => {
  await closePanel()
  await window.evaluate(hearWhatTheTestSays)
  const say = (words: string) =>
    window.evaluate(
      words => (Object.assign(globalThis, { words }) as unknown as { say(): void }).say(),
      words,
    )
  const field = window.getByLabel('Buscar canal')
  const channels = window.locator('[data-focus^=live_list_]')

  await window.getByLabel('Búsqueda por voz').tap()
  await window.getByText('Escuchando... pulsa de nuevo para terminar.').waitFor()
  await say('brava')
  await expect.poll(() => channels.allInnerTexts()).toEqual(['Brava Deporte 1'])
  await say('xilófono')
  // Forced, because the button never stops pulsing.
  await window.getByLabel('Detener búsqueda por voz').tap({ force: true })
  await window.getByLabel('Detener búsqueda por voz').waitFor({ state: 'detached' })
  expect(await field.inputValue()).toBe('xilófono')
  await window.getByText('No hay canales en esta sección').waitFor()
  await window.getByLabel('Cerrar búsqueda').tap()
  await expect.poll(() => channels.count()).toBeGreaterThan(10)

  await window.evaluate(() => Object.assign(globalThis, { webkitSpeechRecognition: undefined }) && undefined)
  await window.getByLabel('Búsqueda por voz').tap()
  await window.getByText('No se pudo iniciar el reconocimiento de voz.').waitFor()
})

/** Runs in the window: replaces the browser's speech recogniser, which has no microphone here. */
function hearWhatTheTestSays() {
  class Recognition extends EventTarget {
    start() {
      const say = () => {
        const { words } = globalThis as unknown as { words: string }
        const results = [Object.assign([{ transcript: words }], { isFinal: false })]
        this.dispatchEvent(Object.assign(new Event('result'), { results }))
      }
      Object.assign(globalThis, { say })
      setTimeout(() => this.dispatchEvent(new Event('audiostart')))
    }
    stop() {
      setTimeout(() => this.dispatchEvent(new Event('end')))
    }
    abort = this.stop
  }
  Object.assign(globalThis, { webkitSpeechRecognition: Recognition })
}

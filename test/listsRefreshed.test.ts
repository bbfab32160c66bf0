import { afterAll, expect, test } from 'vitest'
import { closeBrowser, openWindow } from './player'
import { startForViewer } from './viewer'
import { startWorld } from './world'

const world = await startWorld()
afterAll(async () => {
  await closeBrowser()
  await world.close()
})

test('a film’s page that was open while its list was refreshed can still mark it as a favourite', async () => {
  const dayMs = 24 * 60 * 60_000
  const player = await startForViewer(
    { playlistUrl: world.fleetingUrl },
    {
      before: ({ data }, providerId) =>
        data.updateProvider(providerId, { lastSyncAt: Date.now() - 2 * dayMs }),
    },
  )
  const downloads = () => world.requests.filter(({ address }) => address.includes('fleeting.m3u')).length
  const before = downloads()
  const window = await openWindow(player.address)
  const films = window.locator('[data-focus=movies_screen]')
  await window.getByText('Pelis', { exact: true }).click()
  await films.locator('[data-index]').getByText('Nueve inviernos', { exact: true }).click()
  await window.getByText('Ver ficha completa').click()
  const mark = window.getByText('AÑADIR A FAVORITOS')
  await mark.waitFor()
  await expect.poll(downloads, { timeout: 30_000 }).toBeGreaterThan(before)
  await window.waitForTimeout(2000)
  await mark.click()
  await window.keyboard.press('Escape')
  await films.getByText('En favoritos').waitFor()
  await films.getByLabel('FAVORITOS').click()
  await films.locator('[data-index]').getByText('Nueve inviernos', { exact: true }).waitFor()
  await films
    .locator('[data-index]')
    .getByText('La luz de Ártica', { exact: true })
    .waitFor({ state: 'detached' })
  await player.stop()
})

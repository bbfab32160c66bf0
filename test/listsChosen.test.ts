/*
 * Starts an import from a server whose answers are held back, stops it, and expects the earlier
 * list to be the active one again, once on a phone and once on a TV. Both runs share one world,
 * while each starts a player of its own and has to stop it itself.
 */
import { afterAll, test } from 'vitest'
import { newProvider } from '../src/core/catalog'
import { askDevice, closeBrowser, openWindow } from './player'
import { startForViewer } from './viewer'
import { startWorld } from './world'

const world = await startWorld()
afterAll(async () => {
  await closeBrowser()
  await world.close()
})

test.each(['phone', 'tv'] as const)(
  'stopping the import from a server that never answers returns to the previous list (%s)',
  async device => {
    const player = await startForViewer(world.account, { device, env: world.environment })
    const { server, user, password } = world.rude.account
    await askDevice(player.address, async ({ database, data }) => {
      await database.init()
      const account = { xtreamBaseUrl: server, xtreamUser: user, xtreamPassword: password }
      await data.saveProvider(newProvider({ isM3u: false, name: 'Pueblo', ...account }))
    })
    // The delay is 600,000 ms, or ten minutes, so the import can't finish before the test stops
    // it.
    const restore = world.spoil(`username=${user}`, { delayMs: 600_000 })
    const window = await openWindow(player.address, device)
    await window
      .getByText(/^ajustes$/i)
      .first()
      .click()
    // Only the TV needs this extra step before the button for changing the list can be reached.
    if (device === 'tv') await window.getByText('Listas y Proveedores').first().click()
    await window.getByText('Cambiar lista').click()
    await window.getByRole('dialog').getByText('Pueblo').click()
    const stop = window.getByText('Detener la importación')
    await stop.waitFor()
    await stop.click()
    await stop.waitFor({ state: 'detached' })
    await window.getByText('Lista activa: Casa').first().waitFor()
    await player.stop()
    restore()
  },
)

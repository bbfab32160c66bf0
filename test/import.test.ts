/*
 * Checks that an import cut off by a closing window leaves the stored catalogue whole, and that
 * the next window completes it. Both windows connect to the same player, so the second reads what
 * the first left in the database. An undisturbed import comes first and gives the counts that have
 * to hold from then on.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { newProvider } from '../src/core/catalog'
import { ImportNotifier } from '../src/page/sources/imports/ImportNotifier'
import { HastyClock, LoggingCatalog } from '../src/page/sources/imports/importing.fixture'
import { connectToDevice, startPlayer } from './player'
import { startWorld } from './world'

test('closing a window during an import loses nothing, and the next one finishes the import', async () => {
  const world = await startWorld()
  const player = await startPlayer()
  onTestFinished(async () => {
    await player.stop()
    await world.close()
  })

  /** Connects to the device and creates the objects that a page needs for imports, without any screens. */
  const openWindow = async () => {
    const { device, close } = await connectToDevice(player.address)
    await device.database.init()
    const catalog = new LoggingCatalog(device.data)
    const { data, sources } = device
    const services = { catalog, data, sources, isTvDevice: false, tell() {}, emptyArtwork: async () => {} }
    return { data, imports: new ImportNotifier(services, { clock: new HastyClock() }), close }
  }

  const first = await openWindow()
  const { server, user, password } = world.account
  const account = {
    isM3u: false,
    name: 'Faro',
    xtreamBaseUrl: server,
    xtreamUser: user,
    xtreamPassword: password,
  }
  const provider = await first.data.saveProvider(newProvider(account))
  expect(await first.imports.startImport(provider)).toBe(true)
  const whole = { live: 23, movie: 27, series: 6 }
  expect(await first.data.countStreamsByType(provider.id)).toEqual(whole)

  // Holds back the film list, so that the import is still busy when the window closes. Calling
  // `goOn` before that would let it finish.
  const goOn = world.spoil('get_vod_streams', { stallAfter: 1000 })
  // Not awaited, because this import is meant to be cut off. The empty `catch` keeps its failure
  // from being reported as an unhandled rejection.
  first.imports.startImport(provider).catch(() => {})
  await vi.waitFor(() => expect(first.imports.message).toContain('cargando películas'))
  first.close()
  goOn()

  const second = await openWindow()
  const left = (await second.data.getProviderById(provider.id))!
  // The status still tells of a running import, while the counts are those of the finished one.
  expect(left.lastSyncStatus).toBe('importing')
  expect(await second.data.countStreamsByType(provider.id)).toEqual(whole)
  expect(await second.imports.restoreCatalogFromDatabase(left)).toBe(true)
  await vi.waitFor(
    async () => expect((await second.data.getProviderById(provider.id))!.lastSyncStatus).toBe('ok'),
    10_000,
  )
  expect(await second.data.countStreamsByType(provider.id)).toEqual(whole)
  second.close()
})

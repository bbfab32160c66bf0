/*
 * Brings up a running player whose account and catalog already exist. After the player process has
 * started, everything goes over one device connection: registering, accepting the terms of use,
 * saving the provider, importing it and running the caller's own preparations. That connection is
 * closed before the player is returned, and stopping the player is left to the caller.
 */
import { type NewProvider, newProvider } from '../src/core/catalog'
import type { DeviceApi } from '../src/device/api'
import { ImportNotifier } from '../src/page/sources/imports/ImportNotifier'
import { HastyClock, LoggingCatalog } from '../src/page/sources/imports/importing.fixture'
import { connectToDevice, type PlayerOptions, startPlayer } from './player'
import type { startWorld } from './world'

type World = Awaited<ReturnType<typeof startWorld>>
/** A provider, given by an account or by the address of a playlist. */
type Source = World['account'] | Pick<World, 'playlistUrl'>

interface ViewerOptions extends PlayerOptions {
  /** Further preparations before the window opens. */
  before?: (device: DeviceApi, providerId: number) => Promise<unknown>
}

/** Starts the real player for a signed-in user who has imported `source`, so that its window skips the set-up. */
export async function startForViewer(source: Source, { before, ...options }: ViewerOptions = {}) {
  const player = await startPlayer(options)
  const { device, close } = await connectToDevice(player.address)
  const { id } = await device.platform.profile()
  const { uid, email } = await device.account.registerWithEmail('vera@correo.example', 'un secreto', id)
  await device.account.acceptResponsibleUse(email, uid)

  await device.database.init()
  const { data, sources } = device
  const services = {
    catalog: new LoggingCatalog(data),
    data,
    sources,
    isTvDevice: options.device === 'tv',
    tell() {},
    emptyArtwork: async () => {},
  }
  const imports = new ImportNotifier(services, { clock: new HastyClock() })
  const provider = await data.saveProvider(newProvider(listOf(source)))
  // A failed import is reported through the result, so without this check a test would go on with
  // an incomplete catalog.
  if (!(await imports.startImport(provider))) throw new Error(`The import failed: ${imports.message}`)
  // Runs after the import and before the connection closes, so it can use both the device and the
  // imported provider.
  await before?.(device, provider.id)
  close()
  return player
}

/**
 * Only a playlist source has the `playlistUrl` key; an account goes the Xtream way, with server,
 * user and password.
 */
const listOf = (source: Source): NewProvider =>
  'playlistUrl' in source
    ? { isM3u: true, name: 'Casa', m3uUrl: source.playlistUrl }
    : {
        isM3u: false,
        name: 'Casa',
        xtreamBaseUrl: source.server,
        xtreamUser: source.user,
        xtreamPassword: source.password,
      }

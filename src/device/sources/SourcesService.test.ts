import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { newWebSocketRpcSession, RpcTarget } from 'capnweb'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startWorld } from '../../../test/world'
import { newProvider } from '../../core/catalog'
import { LocalDatabase } from '../data/localDatabase'
import { AccountStore } from '../platform/accounts'
import { openDirectories } from '../platform/directories'
import { SecretStore } from '../platform/secrets'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import { Windows } from '../windows'
import type { SourcesApi } from './api'
import { SourcesService } from './SourcesService'

async function start() {
  const world = await startWorld({ large: { channels: 60_000, films: 100, shows: 100 } })
  const directories = openDirectories(temporaryFolder())
  const secrets = new SecretStore(directories.root)
  const database = new LocalDatabase({ directories, isTvDevice: false, secrets })
  await database.init()
  const sources = new SourcesService({
    database,
    accounts: new AccountStore(secrets),
  })
  const windows = new Windows(() => new Session(sources))
  const server = createServer().on('upgrade', windows.accept).listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(async () => {
    windows.close()
    server.close()
    await sources.close()
    await database.close()
    await world.close()
  })
  const { data } = database
  const { server: address, user, password } = world.large.account
  const provider = await data.saveProvider(
    newProvider({
      isM3u: false,
      name: 'A',
      xtreamBaseUrl: address,
      xtreamUser: user,
      xtreamPassword: password,
    }),
  )
  return {
    world,
    data,
    provider,
    /** Opens a window, which replaces the previous one. */
    openWindow() {
      const session = newWebSocketRpcSession(`ws://127.0.0.1:${(server.address() as AddressInfo).port}`)
      return (session as unknown as { sources: SourcesApi }).sources
    },
  }
}

class Session extends RpcTarget {
  readonly #sources: SourcesService
  constructor(sources: SourcesService) {
    super()
    this.#sources = sources
  }
  get sources() {
    return this.#sources
  }
}

test('if a window closes during a download, what was stored stays, and the next window continues', async () => {
  const { world, provider, data, openWindow } = await start()
  const first = (await openWindow().openAccount(provider.id))!
  await first.fetchCategories()
  expect(await first.download('series')).toBe(100)
  await first.store('series')
  const goOn = world.spoil('get_live_streams', { stallAfter: 100_000 })
  const download = first.download('live').catch(() => 'ended')
  await vi.waitFor(() => expect(world.requests.at(-1)).toMatchObject({ bytesSent: 100_000 }))
  goOn()

  const next = (await openWindow().openAccount(provider.id))!
  expect(await download).toBe('ended')
  expect(await data.countStreamsByType(provider.id)).toMatchObject({ live: 0, series: 100 })
  expect(await next.download('live')).toBe(60_000)
  await next.store('live')
  expect(await data.countStreamsByType(provider.id)).toMatchObject({ live: 60_000, series: 100 })
}, 60_000)

import { RpcTarget } from 'capnweb'
import { hasUsableSource, type IptvProvider } from '../../core/catalog'
import type { StoreOptions } from '../data/connection'
import type { ItemKeeper } from '../data/FollowedItems'
import type { LocalDatabase } from '../data/localDatabase'
import type { AccountStore } from '../platform/accounts'
import { startThread } from '../platform/remote'
import { AccountCheck } from './AccountCheck'
import type { AccountImport, PlaylistImport, SourcesApi } from './api'
import type { ImportParts, ImportThread } from './importThread'
import { keepFormats } from './keepFormats'
import { XtreamClient } from './XtreamClient'

export interface SourcesOptions {
  database: LocalDatabase
  accounts: AccountStore
  /** Receives the new addresses of downloaded items after an import. */
  downloads?: ItemKeeper
}

/** Starts a thread for each import. A new import ends the previous one, but waits for writes in progress. */
export class SourcesService extends RpcTarget implements SourcesApi {
  readonly #database: LocalDatabase
  readonly #accounts: AccountStore
  readonly #downloads?: ItemKeeper
  readonly #accountCheck: AccountCheck
  #running: Promise<RunningThread | undefined> = Promise.resolve(undefined)

  constructor({ database, accounts, downloads }: SourcesOptions) {
    super()
    this.#database = database
    this.#accounts = accounts
    this.#downloads = downloads
    this.#accountCheck = new AccountCheck(id => database.data.getProviderById(id), accounts)
  }

  async openPlaylist(providerId: number): Promise<PlaylistImport | null> {
    const provider = await this.#usableProvider(providerId, true)
    if (!provider) return null
    const source = {
      providerId,
      url: provider.m3uUrl!.trim(),
      account: await this.#accounts.read(providerId),
    }
    return this.#open((thread, parts) => thread.openPlaylist(source, parts))
  }

  async openAccount(providerId: number): Promise<AccountImport | null> {
    const provider = await this.#usableProvider(providerId, false)
    if (!provider) return null
    const stored = await this.#database.data.countStreamsByType(providerId)
    const source = { providerId, server: provider.xtreamBaseUrl!, stored }
    return this.#open((thread, parts) => thread.openAccount(source, parts))
  }

  async fetchXtreamExpiry(providerId: number): Promise<number | null | undefined> {
    const provider = await this.#usableProvider(providerId, false)
    if (!provider) return undefined
    const client = new XtreamClient({
      providerId,
      server: provider.xtreamBaseUrl!,
      keepFormats: keepFormats(this.#accounts, providerId),
    })
    return client.fetchExpiry()
  }

  accountProblem(providerId: number) {
    return this.#accountCheck.problemOf(Number(providerId))
  }

  /** Call this when a stream plays: clears any problem found with its account. */
  streamPlays(url: string) {
    return this.#accountCheck.streamPlays(url)
  }

  async #usableProvider(providerId: number, isM3u: boolean): Promise<IptvProvider | null> {
    const provider = await this.#database.data.getProviderById(providerId)
    return provider?.isM3u === isM3u && hasUsableSource(provider) ? provider : null
  }

  async #open<Import>(open: (thread: ImportThread, parts: ImportParts) => Import) {
    const start = () => startImportThread(this.#database.storeOptions)
    const thread = this.#running.then(endImport).then(start)
    this.#running = thread
    const { service, stop } = await thread
    try {
      const store = this.#database.storeOptions
      return await open(service, { store, accounts: this.#accounts, downloads: this.#downloads })
    } catch (error) {
      await stop()
      throw error
    }
  }

  /** Ends the running import. The items that it is writing are lost; those stored before stay. */
  async close() {
    await (await this.#running)?.stop()
  }
}

type RunningThread = ReturnType<typeof startImportThread>

function startImportThread({ isTvDevice }: StoreOptions) {
  let exited = () => {}
  const ended = new Promise<void>(resolve => {
    exited = resolve
  })
  return { ...startThread<ImportThread>('import', { onExit: exited, isTvDevice }), ended }
}

async function endImport(running?: RunningThread) {
  // If the thread has already ended, the call fails.
  await Promise.resolve(running?.service.end()).catch(() => {})
  await running?.ended
}

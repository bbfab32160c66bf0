import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { RpcTarget } from 'capnweb'
import type { RememberedItem } from '../../core/catalog'
import type { Seasons } from '../../core/player/episodes'
import type { ItemKeeper, ItemMove } from '../data/FollowedItems'
import type { Accounts } from '../platform/accounts'
import { relay, startThread } from '../platform/remote'
import type { SourcesApi } from '../sources/api'
import type { DownloadedItem, DownloadsApi, DownloadsChange, OfflineSession } from './api'
import type { DownloadsThread } from './DownloadsThread'

/** Owns the downloads thread, which starts when it is first needed. */
export class DownloadsHost extends RpcTarget implements DownloadsApi, ItemKeeper {
  readonly #folder: string
  readonly #accounts: Accounts
  readonly #accountProblem: SourcesApi['accountProblem']
  /** The addresses being watched. An address that several players have open is listed several times. */
  #watched: string[] = []
  #thread?: ReturnType<typeof startThread<DownloadsThread>>

  constructor(
    folder: string,
    accounts: Accounts,
    accountProblem: SourcesApi['accountProblem'] = async () => undefined,
  ) {
    super()
    this.#folder = folder
    this.#accounts = accounts
    this.#accountProblem = accountProblem
  }

  async onDownloadsChange(listener: (change: DownloadsChange) => void): Promise<Disposable> {
    const service = this.#service()
    return relay(listener, tell => service.onDownloadsChange(tell) as unknown as Disposable)
  }

  startDownload(item: DownloadedItem) {
    return this.#service().startDownload(item)
  }

  retryDownload(assetId: string) {
    return this.#service().retryDownload(assetId)
  }

  cancelDownload(assetId: string) {
    return this.#service().cancelDownload(assetId)
  }

  deleteDownload(assetId: string) {
    return this.#service().deleteDownload(assetId)
  }

  async followEpisodes(series: string, seasons: Seasons) {
    await this.#thread?.service.followEpisodes(series, seasons)
  }

  /**
   * The provider's items that have downloads. A TV may have some, too, from when it ran as a phone or tablet: it
   * doesn't show them, but their addresses are kept up to date.
   */
  async itemsOf(providerId: number): Promise<RememberedItem[]> {
    const isAnyKept = this.#thread || existsSync(join(this.#folder, 'catalog.json'))
    return isAnyKept ? await this.#service().itemsOf(providerId) : []
  }

  async follow(providerId: number, moves: readonly ItemMove[]) {
    if (moves.length) await this.#service().follow(providerId, moves)
  }

  openOfflineSession(assetId: string) {
    return this.#service().openOfflineSession(assetId)
  }

  runOfflineProxyDiagnostics(assetId: string) {
    return this.#service().runOfflineProxyDiagnostics(assetId)
  }

  /**
   * Opens the film downloaded from this address. Undefined if there is none, or if the thread isn't running, as is
   * usual on a TV.
   */
  async openKeptFilm(url: string): Promise<OfflineSession | undefined> {
    return (await this.#thread?.service.openKeptFilm(url)) as unknown as OfflineSession | undefined
  }

  /** Pauses downloads from this address's account until the returned value is disposed. */
  async giveWayTo(url: string): Promise<Disposable> {
    this.#watched = [...this.#watched, url]
    await this.#tellWatched()
    return {
      [Symbol.dispose]: () => {
        this.#watched = this.#watched.toSpliced(this.#watched.indexOf(url), 1)
        void this.#tellWatched()
      },
    }
  }

  async stop() {
    const thread = this.#thread
    if (!thread) return
    await Promise.resolve(thread.service.close()).catch(() => {})
    await thread.stop()
  }

  async #tellWatched() {
    await Promise.resolve(this.#thread?.service.giveWayTo(this.#watched)).catch(() => {})
  }

  #service() {
    if (!this.#thread) {
      const thread = startThread<DownloadsThread>('downloads', {
        data: this.#folder,
        onExit: () => {
          if (this.#thread === thread) this.#thread = undefined
        },
      })
      this.#thread = thread
      Promise.resolve(thread.service.takeAccounts(this.#accounts, this.#accountProblem)).catch(() => {})
      void this.#tellWatched()
    }
    return this.#thread.service
  }
}

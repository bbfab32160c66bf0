import { RpcTarget } from 'capnweb'
import type { Seasons } from '../../core/player/episodes'
import type { ItemKeeper, ItemMove } from '../data/FollowedItems'
import { type Accounts, takeAccountsFrom } from '../platform/accounts'
import { keep } from '../platform/remote'
import type { SourcesApi } from '../sources/api'
import type { DownloadedItem, DownloadsApi, DownloadsChange, OfflineSession } from './api'
import { OfflineDownloadManager } from './OfflineDownloadManager'
import { OfflineServer } from './OfflineServer'
import { runOfflineProxyDiagnostics } from './runOfflineProxyDiagnostics'

/** Downloads have their own thread: at full speed, they would hold up everything else. */
export class DownloadsThread extends RpcTarget implements DownloadsApi, ItemKeeper {
  readonly #manager: OfflineDownloadManager
  readonly #server: OfflineServer

  constructor(folder: string) {
    super()
    this.#manager = new OfflineDownloadManager(folder)
    this.#server = new OfflineServer(this.#manager)
  }

  takeAccounts(accounts: Accounts, accountProblem: SourcesApi['accountProblem']) {
    takeAccountsFrom(accounts)
    this.#manager.accountProblem = keep(accountProblem)
  }

  onDownloadsChange(listener: (change: DownloadsChange) => void) {
    return this.#manager.onDownloadsChange(listener)
  }

  startDownload(item: DownloadedItem) {
    return this.#manager.startDownload(item)
  }

  retryDownload(assetId: string) {
    return this.#manager.retryDownload(String(assetId))
  }

  cancelDownload(assetId: string) {
    return this.#manager.cancelDownload(String(assetId))
  }

  deleteDownload(assetId: string) {
    return this.#manager.deleteDownload(String(assetId))
  }

  followEpisodes(series: string, seasons: Seasons) {
    return this.#manager.followEpisodes(series, seasons)
  }

  itemsOf(providerId: number) {
    return this.#manager.itemsOf(providerId)
  }

  follow(providerId: number, moves: readonly ItemMove[]) {
    return this.#manager.follow(providerId, moves)
  }

  /** Pauses downloads from the accounts of these addresses, and of no others: pass everything that is being watched. */
  giveWayTo(watched: string[]) {
    return this.#manager.way.giveWayTo(watched)
  }

  /** Opens the film downloaded from this address. Undefined if there is none. */
  async openKeptFilm(url: string): Promise<OfflineSession | undefined> {
    await this.#manager.initDownloads()
    const asset = this.#manager.findKeptFilm(url)
    return asset && this.openOfflineSession(asset.assetId)
  }

  async openOfflineSession(assetId: string): Promise<OfflineSession> {
    const { playUrl, token } = await this.#server.openOfflineSession(String(assetId))
    return new Session(playUrl, () => this.#server.endSession(token))
  }

  runOfflineProxyDiagnostics(assetId: string) {
    return runOfflineProxyDiagnostics(this.#server, String(assetId))
  }

  async close() {
    await this.#manager.close()
    await this.#server.close()
  }
}

class Session extends RpcTarget implements OfflineSession {
  readonly #playUrl: string
  readonly #end: () => void

  constructor(playUrl: string, end: () => void) {
    super()
    this.#playUrl = playUrl
    this.#end = end
  }

  async playUrl() {
    return this.#playUrl
  }

  [Symbol.dispose]() {
    this.#end()
  }
}

import { RpcTarget } from 'capnweb'
import type { Accounts } from '../platform/accounts'
import { relay, startThread } from '../platform/remote'
import type { DownloadedItem, DownloadsApi, DownloadsChange } from './api'
import type { DownloadsThread } from './DownloadsThread'

/** Keeps the thread of the downloads, which starts with the first need of it. */
export class DownloadsHost extends RpcTarget implements DownloadsApi {
  readonly #folder: string
  readonly #accounts: Accounts
  #thread?: ReturnType<typeof startThread<DownloadsThread>>

  constructor(folder: string, accounts: Accounts) {
    super()
    this.#folder = folder
    this.#accounts = accounts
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

  openOfflineSession(assetId: string) {
    return this.#service().openOfflineSession(assetId)
  }

  runOfflineProxyDiagnostics(assetId: string) {
    return this.#service().runOfflineProxyDiagnostics(assetId)
  }

  async stop() {
    const thread = this.#thread
    if (!thread) return
    await Promise.resolve(thread.service.close()).catch(() => {})
    await thread.stop()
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
      Promise.resolve(thread.service.takeAccounts(this.#accounts)).catch(() => {})
    }
    return this.#thread.service
  }
}

import { makeAutoObservable, observable } from 'mobx'
import type { StreamItem } from '../../core/catalog'
import { type DownloadAsset, downloadKey } from '../../core/downloads/downloadAsset'
import { log } from '../../core/log'
import type { DownloadsApi, DownloadsChange } from '../../device/api'

/** All downloads on this device, including failed and cancelled ones. The device reports them to every window. */
export class Downloads {
  isReady = false
  /** In the order in which they last started or ended, latest last. */
  readonly #assets = observable.map<string, DownloadAsset>({}, { deep: false })

  /** `downloads` is undefined on a TV, which stores no downloads. */
  constructor(downloads?: Pick<DownloadsApi, 'onDownloadsChange'>) {
    makeAutoObservable(this)
    // The subscription lasts as long as the window.
    downloads?.onDownloadsChange(change => this.follow(change)).catch(error => log.warn('[Downloads]', error))
  }

  get newestFirst(): readonly DownloadAsset[] {
    return [...this.#assets.values()].reverse()
  }

  isDownloaded(item: Pick<StreamItem, 'providerId' | 'url'>): boolean {
    return this.kept.has(downloadKey(item))
  }

  private get kept(): ReadonlySet<string> {
    const completed = [...this.#assets.values()].filter(({ status }) => status === 'completed')
    return new Set(completed.map(({ providerId, sourceUrl: url }) => downloadKey({ providerId, url })))
  }

  private follow(change: DownloadsChange) {
    if ('all' in change) {
      const oldestFirst = change.all.toSorted((a, b) => a.updatedAtMs - b.updatedAtMs)
      this.#assets.replace(oldestFirst.map(asset => [asset.assetId, asset]))
      this.isReady = true
    } else if ('changed' in change) this.show(change.changed)
    else this.#assets.delete(change.deleted)
  }

  private show(asset: DownloadAsset) {
    const { assetId, status } = asset
    // A row moves to the top only when its download's status changes, and not when it is cancelled, so that rows don't
    // move under the finger.
    const isNews = status !== 'cancelled' && status !== this.#assets.get(assetId)?.status
    if (isNews) this.#assets.delete(assetId)
    this.#assets.set(assetId, asset)
  }
}

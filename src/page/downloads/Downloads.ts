import { makeAutoObservable, observable } from 'mobx'
import type { StreamItem } from '../../core/catalog'
import { type DownloadAsset, downloadKey } from '../../core/downloads/downloadAsset'
import { log } from '../../core/log'
import type { DownloadsApi, DownloadsChange } from '../../device/api'

/** What is kept on this device or on its way there, as the device tells every window. */
export class Downloads {
  isReady = false
  /** What was started or has ended last is the last. */
  private readonly assets = observable.map<string, DownloadAsset>({}, { deep: false })

  /** Without an interface there are none: a TV keeps nothing. */
  constructor(downloads?: Pick<DownloadsApi, 'onDownloadsChange'>) {
    makeAutoObservable<this, 'assets'>(this, { assets: false })
    // The line lives as long as the window.
    downloads?.onDownloadsChange(change => this.follow(change)).catch(error => log.warn('[Downloads]', error))
  }

  get newestFirst(): readonly DownloadAsset[] {
    return [...this.assets.values()].reverse()
  }

  isDownloaded(item: Pick<StreamItem, 'providerId' | 'url'>): boolean {
    return this.kept.has(downloadKey(item))
  }

  private get kept(): ReadonlySet<string> {
    const completed = [...this.assets.values()].filter(({ status }) => status === 'completed')
    return new Set(completed.map(({ providerId, sourceUrl: url }) => downloadKey({ providerId, url })))
  }

  private follow(change: DownloadsChange) {
    if ('all' in change) {
      const oldestFirst = change.all.toSorted((a, b) => a.updatedAtMs - b.updatedAtMs)
      this.assets.replace(oldestFirst.map(asset => [asset.assetId, asset]))
      this.isReady = true
    } else if ('changed' in change) this.show(change.changed)
    else this.assets.delete(change.deleted)
  }

  private show(asset: DownloadAsset) {
    const { assetId, status } = asset
    // Rows that come along, or were just cancelled, stay under the finger.
    const isNews = status !== 'cancelled' && status !== this.assets.get(assetId)?.status
    if (isNews) this.assets.delete(assetId)
    this.assets.set(assetId, asset)
  }
}

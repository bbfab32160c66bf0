import { makeAutoObservable, observable } from 'mobx'
import { type SeriesInfo, type StreamItem, streamItemKey } from '../../core/catalog'
import { type DownloadAsset, downloadKey } from '../../core/downloads/downloadAsset'
import { log } from '../../core/log'
import type { DownloadsApi, DownloadsChange } from '../../device/api'

/** What is kept on this device or on its way there, as the device tells every window. */
export class Downloads {
  isReady = false
  /** What was started or has ended last is the last. */
  private readonly assets = observable.map<string, DownloadAsset>({}, { deep: false })

  /** Without an interface there are none: a TV keeps nothing. */
  constructor(private readonly downloads?: Pick<DownloadsApi, 'onDownloadsChange' | 'followEpisodes'>) {
    makeAutoObservable<this, 'assets' | 'downloads'>(this, { assets: false, downloads: false })
    // The line lives as long as the window.
    downloads?.onDownloadsChange(change => this.follow(change)).catch(error => log.warn('[Downloads]', error))
  }

  get newestFirst(): readonly DownloadAsset[] {
    return [...this.assets.values()].reverse()
  }

  isDownloaded(item: Pick<StreamItem, 'providerId' | 'url'>): boolean {
    return this.kept.has(downloadKey(item))
  }

  /** Its server has told the episodes of a series: those that are kept may have other numbers or endings now. */
  knowEpisodes(series: StreamItem, { seasons }: SeriesInfo) {
    const key = streamItemKey(series)
    if (!this.newestFirst.some(({ episode }) => episode?.seriesKey === key)) return
    this.downloads?.followEpisodes(key, seasons).catch(error => log.warn('[Downloads]', error))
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

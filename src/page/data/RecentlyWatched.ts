import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import {
  type ContentKind,
  type StreamItem,
  streamItemKeys,
  streamTypeOf,
  type WatchHistory,
} from '../../core/catalogue'
import { itemOfRecord, type RecentWatch, recentWatches } from '../../core/watching/recentWatches'
import type { DataApi } from '../../device/api'
import { itemsWithKeys } from './itemsWithKeys'

const mostItems = 30

type Data = Pick<
  DataApi,
  'getRecentWatchHistoryForAllProviders' | 'getStreamsByIds' | 'getStreamsInKeySet' | 'onWatchHistoryChange'
>

/** What was watched last, of all lists, newest first. Finished films and series are left out. */
export class RecentlyWatched {
  live: readonly StreamItem[] = []
  movies: readonly StreamItem[] = []
  series: readonly StreamItem[] = []
  /** Grows with every change of the watch history: whoever shows anything of it reads it again. */
  watchHistoryRevision = 0
  private readonly data: Data
  private running: Promise<void> = Promise.resolve()
  private next?: Promise<void> = undefined
  private readonly subscription: Promise<Disposable>

  constructor(data: Data) {
    this.data = data
    makeAutoObservable<this, 'data' | 'running' | 'next' | 'subscription'>(this, {
      live: observableRef,
      movies: observableRef,
      series: observableRef,
      data: false,
      running: false,
      next: false,
      subscription: false,
    })
    this.subscription = data.onWatchHistoryChange(revision => this.historyChanged(revision))
  }

  /** Reads the lists anew. Whoever asks while that is under way shares the next time. */
  sync(): Promise<void> {
    this.next ??= this.running.then(() => {
      this.running = this.next!
      this.next = undefined
      return this.read()
    })
    return this.next
  }

  async [Symbol.dispose]() {
    ;(await this.subscription)[Symbol.dispose]()
  }

  private historyChanged(revision: number) {
    this.watchHistoryRevision = revision
    void this.sync()
  }

  private async read() {
    try {
      const [live, movies, series] = await Promise.all([
        this.readKind('live', 800),
        this.readKind('movies', 800),
        this.readKind('series', 1200),
      ])
      runInAction(() => Object.assign(this, { live, movies, series }))
    } catch (error) {
      console.warn('[Catalog] recently watched:', error)
    }
  }

  private async readKind(kind: ContentKind, limit: number) {
    const records = await this.data.getRecentWatchHistoryForAllProviders(streamTypeOf(kind), limit)
    return this.buildRecentList(records, { withFinished: kind === 'live' })
  }

  /** With the stored item behind each record, so that its group and its adult mark are known. */
  private async buildRecentList(records: WatchHistory[], options: { withFinished: boolean }) {
    let addresses = 0
    const isCandidate = (watch: RecentWatch) => !isAddress(watch) || ++addresses <= mostItems
    const watches = recentWatches(records, options).filter(isCandidate)
    const stored = await this.storedItems(watches)
    return watches
      .flatMap(watch => {
        const item = stored.get(watch.key) ?? (isAddress(watch) ? itemOfRecord(watch) : undefined)
        return item ? { ...item, lastWatched: watch.watchedAt } : []
      })
      .slice(0, mostItems)
  }

  private async storedItems(watches: RecentWatch[]): Promise<Map<string, StreamItem>> {
    const providerIds = [...new Set(watches.map(({ record }) => record.providerId))]
    const items = await Promise.all(
      providerIds.map(id => {
        const keys = watches.filter(({ record }) => record.providerId === id).map(({ key }) => key)
        return itemsWithKeys(this.data, id, keys)
      }),
    )
    return new Map(items.flat().flatMap(item => streamItemKeys(item).map(key => [key, item])))
  }
}

/** Old records name a row, which is gone with the next import. */
const isAddress = ({ key }: RecentWatch) => key.includes('://')

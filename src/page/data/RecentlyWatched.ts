import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import {
  type ContentKind,
  type StreamItem,
  streamItemKeys,
  streamTypeOf,
  type WatchHistory,
} from '../../core/catalog'
import { log } from '../../core/log'
import { itemOfRecord, type RecentWatch, recentWatches } from '../../core/watching/recentWatches'
import type { DataApi } from '../../device/api'
import { itemsWithKeys } from './itemsWithKeys'
import type { ProvidersState } from './ProvidersState'

const mostItems = 30

type Data = Pick<
  DataApi,
  'getRecentWatchHistoryForAllProviders' | 'getStreamsByIds' | 'getStreamsInKeySet' | 'onWatchHistoryChange'
>

/** Recently watched items from all lists, newest first, without finished films and series. */
export class RecentlyWatched {
  live: readonly StreamItem[] = []
  movies: readonly StreamItem[] = []
  series: readonly StreamItem[] = []
  /**
   * Increases with every change of the watch history, so that screens showing any of it reload. Changes made by imports
   * don't count: they change `CatalogState.edition`.
   */
  watchHistoryRevision = 0
  readonly #data: Data
  readonly #providers: Pick<ProvidersState, 'edition'>
  /**
   * Caches the catalog items that the watch history refers to. Every change of the history reloads the recently watched
   * items, and during playback the history changes constantly.
   */
  #known: { edition?: string; items: Map<string, StreamItem | undefined> } = { items: new Map() }
  #running: Promise<void> = Promise.resolve()
  #next?: Promise<void> = undefined
  readonly #subscription: Promise<Disposable>

  constructor(data: Data, providers: Pick<ProvidersState, 'edition'>) {
    this.#data = data
    this.#providers = providers
    makeAutoObservable(this, {
      live: observableRef,
      movies: observableRef,
      series: observableRef,
    })
    this.#subscription = data.onWatchHistoryChange(revision => this.historyChanged(revision))
  }

  /** Reloads the items. Calls during a reload share the next one. */
  sync(): Promise<void> {
    this.#next ??= this.#running.then(() => {
      this.#running = this.#next!
      this.#next = undefined
      return this.read()
    })
    return this.#next
  }

  async [Symbol.dispose]() {
    ;(await this.#subscription)[Symbol.dispose]()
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
      log.warn('[Catalog] recently watched:', error)
    }
  }

  private async readKind(kind: ContentKind, limit: number) {
    const records = await this.#data.getRecentWatchHistoryForAllProviders(streamTypeOf(kind), limit)
    return this.buildRecentList(records, { withFinished: kind === 'live' })
  }

  /**
   * Returns the items that were watched last. Takes them from the catalog if possible, because history records have no
   * group, and old ones no adult mark either.
   */
  private async buildRecentList(records: WatchHistory[], options: { withFinished: boolean }) {
    let addresses = 0
    const isCandidate = (watch: RecentWatch) => !isAddress(watch) || ++addresses <= mostItems
    const watches = recentWatches(records, options).filter(isCandidate)
    const stored = await this.storedItems(watches)
    return watches
      .flatMap(watch => {
        const item = stored.get(nameOf(watch)) ?? (isAddress(watch) ? itemOfRecord(watch) : undefined)
        return item ? { ...item, lastWatched: watch.watchedAt } : []
      })
      .slice(0, mostItems)
  }

  private async storedItems(watches: RecentWatch[]) {
    const { edition } = this.#providers
    if (edition !== this.#known.edition) this.#known = { edition, items: new Map() }
    const { items } = this.#known
    const unknown = watches.filter(watch => !items.has(nameOf(watch)))
    const providerIds = [...new Set(unknown.map(({ record }) => record.providerId))]
    await Promise.all(
      providerIds.map(async id => {
        const ofProvider = unknown.filter(({ record }) => record.providerId === id)
        const keys = ofProvider.map(({ key }) => key)
        const stored = await itemsWithKeys(this.#data, id, keys)
        const byKey = new Map(stored.flatMap(item => streamItemKeys(item).map(key => [key, item])))
        for (const watch of ofProvider) items.set(nameOf(watch), byKey.get(watch.key))
      }),
    )
    return items
  }
}

const nameOf = ({ key, record }: RecentWatch) => `${record.providerId} ${key}`

/**
 * False for old records, which contain a row id that the next import invalidates, and for items that have left their
 * list and whose address now belongs to another item (`missingAddress` in `RenewedList.ts`).
 */
const isAddress = ({ key }: RecentWatch) => key.includes('://')

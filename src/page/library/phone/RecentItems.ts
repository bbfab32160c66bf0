import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import {
  type ContentKind,
  type StreamItem,
  streamItemKey,
  streamItemKeys,
  streamTypeOf,
  type WatchHistory,
} from '../../../core/catalogue'
import { Latest } from '../../../core/latest'
import { type Preferences, textPreference } from '../../../core/preferences'
import { recentWatches } from '../../../core/watching/recentWatches'
import type { DataApi } from '../../../device/api'
import type { CatalogState } from '../../data/CatalogState'
import { itemsWithKeys } from '../../data/itemsWithKeys'
import { catalogueTraits } from './catalogueTraits'
import { type HiddenRecents, isHiddenRecent, readHiddenRecents } from './hiddenRecents'

type Data = Pick<
  DataApi,
  'getRecentWatchHistoryByType' | 'getStreamsByIds' | 'getStreamsInKeySet' | 'deleteWatchHistoryForStream'
>

interface WatchedItem {
  readonly item: StreamItem
  readonly watchedAt: number
}

/** What was watched last of the active list, as phones and tablets show it: without what the user took out. */
export class RecentItems {
  /** Newest first, also those of finished and hidden items. */
  records: readonly WatchHistory[] = []
  private watched: readonly WatchedItem[] = []
  private hidden: HiddenRecents
  readonly #kind: ContentKind
  readonly #catalog: Pick<CatalogState, 'activeProviderId'>
  readonly #data: Data
  readonly #preferences: Preferences
  readonly #readings = new Latest()

  constructor(kind: ContentKind, catalog: CatalogState, data: Data, preferences: Preferences) {
    this.#kind = kind
    this.#catalog = catalog
    this.#data = data
    this.#preferences = preferences
    this.hidden = readHiddenRecents(textPreference(preferences, catalogueTraits[kind].hiddenRecentsKey))
    makeAutoObservable<this, 'watched' | 'hidden'>(this, {
      records: observableRef,
      watched: observableRef,
      hidden: observableRef,
    })
  }

  /** The latest first. */
  get items(): readonly StreamItem[] {
    return this.watched
      .filter(({ item, watchedAt }) => !isHiddenRecent(this.hidden, item, watchedAt))
      .map(({ item }) => item)
  }

  /** Reads everything anew; keeps what it has when that fails. */
  async load() {
    const { activeProviderId: providerId } = this.#catalog
    const isWanted = this.#readings.begin()
    try {
      const records = providerId === undefined ? [] : await this.readRecords(providerId)
      const watched = providerId === undefined ? [] : await this.itemsOf(records, providerId)
      if (isWanted()) runInAction(() => Object.assign(this, { records, watched }))
    } catch (error) {
      console.warn(`[Catalogue] recently watched ${this.#kind}:`, error)
    }
  }

  /** Takes the item out and forgets that it was watched. */
  async hide(item: StreamItem, now = Date.now()) {
    this.hidden = { ...this.hidden, [streamItemKey(item)]: now }
    await this.#preferences.set(catalogueTraits[this.#kind].hiddenRecentsKey, JSON.stringify(this.hidden))
    if (item.providerId === null) return
    for (const key of streamItemKeys(item)) {
      await this.#data.deleteWatchHistoryForStream(key, item.providerId)
    }
  }

  private readRecords(providerId: number) {
    const { recentRecords } = catalogueTraits[this.#kind]
    return this.#data.getRecentWatchHistoryByType(streamTypeOf(this.#kind), recentRecords, providerId)
  }

  private async itemsOf(records: WatchHistory[], providerId: number): Promise<WatchedItem[]> {
    const watches = recentWatches(records, { withFinished: catalogueTraits[this.#kind].showsFinished })
    const keys = watches.map(({ key }) => key)
    const items = keys.length ? await itemsWithKeys(this.#data, providerId, keys) : []
    const byKey = new Map(items.flatMap(item => streamItemKeys(item).map(key => [key, item])))
    return watches.flatMap(({ key, watchedAt }) => {
      const item = byKey.get(key)
      return item ? { item, watchedAt } : []
    })
  }
}

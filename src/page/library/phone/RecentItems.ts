/*
 * Keeps the watch history of the active provider and derives from it the recent items, film
 * progress and the mark for series being watched. `load` reads the records, matches them to
 * catalogue items and replaces both lists together; the getters then compute everything else from
 * them. Removed items are filtered out on reading, so hiding one takes effect without a reload.
 * Before the first `load`, all results are empty.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import {
  type ContentKind,
  type StreamItem,
  streamItemKey,
  streamItemKeys,
  streamTypeOf,
  type WatchHistory,
} from '../../../core/catalog'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import { type Preferences, textPreference } from '../../../core/preferences'
import { recentWatches } from '../../../core/watching/recentWatches'
import type { DataApi } from '../../../device/api'
import type { CatalogState } from '../../data/CatalogState'
import { itemsWithKeys } from '../../data/itemsWithKeys'
import { catalogTraits } from './catalogTraits'
import { type HiddenRecents, isHiddenRecent, readHiddenRecents } from './hiddenRecents'

type Data = Pick<
  DataApi,
  'getRecentWatchHistoryByType' | 'getStreamsByIds' | 'getStreamsInKeySet' | 'deleteWatchHistoryForStream'
>

/**
 * Exclusive limit: a position of exactly 30 seconds still counts as not begun.
 */
const barelyBegunSeconds = 30

interface WatchedItem {
  readonly item: StreamItem
  readonly watchedAt: number
}

/** The active provider's recently watched items on phones and tablets, without those that the user removed. */
export class RecentItems {
  /** Watch history, newest first, including finished and hidden items. */
  records: readonly WatchHistory[] = []
  /**
   * Still contains hidden items; `items` filters them out.
   */
  private watched: readonly WatchedItem[] = []
  /**
   * Maps an item's key to the time in milliseconds when it was hidden.
   */
  private hidden: HiddenRecents
  readonly #kind: ContentKind
  readonly #catalog: Pick<CatalogState, 'activeProviderId'>
  readonly #data: Data
  readonly #preferences: Preferences
  /**
   * Lets a newer `load` invalidate an older one that is still waiting for data.
   */
  readonly #readings = new Latest()

  constructor(kind: ContentKind, catalog: CatalogState, data: Data, preferences: Preferences) {
    this.#kind = kind
    this.#catalog = catalog
    this.#data = data
    this.#preferences = preferences
    this.hidden = readHiddenRecents(textPreference(preferences, catalogTraits[kind].hiddenRecentsKey))
    // Only references are observed, so these three must be replaced as a whole; changing an array
    // or object in place would update nothing.
    makeAutoObservable<this, 'watched' | 'hidden'>(this, {
      records: observableRef,
      watched: observableRef,
      hidden: observableRef,
    })
  }

  /** The items to show, the latest first. */
  get items(): readonly StreamItem[] {
    return this.watched
      .filter(({ item, watchedAt }) => !isHiddenRecent(this.hidden, item, watchedAt))
      .map(({ item }) => item)
  }

  /** Watched part of a film, 0 to 1. Still 0 during the first 30 seconds. */
  watchedPartOf(item: StreamItem): number {
    // An item can be recorded under several keys, and the furthest one counts. The leading 0 is
    // the result if none has a record.
    return Math.max(0, ...streamItemKeys(item).map(key => this.watchedParts.get(key) ?? 0))
  }

  /** True if an episode was watched beyond its first 30 seconds. */
  isWatching(series: StreamItem): boolean {
    return streamItemKeys(series).some(key => this.begun.has(key))
  }

  /** The watch history of one film or series, newest first. */
  recordsOf(item: StreamItem): WatchHistory[] {
    const keys = streamItemKeys(item)
    // Stored ids are trimmed here as in `watchedParts` and `begun`; otherwise the three could
    // disagree about the same record.
    return this.records.filter(({ streamId }) => keys.includes(streamId.trim()))
  }

  /** Reloads everything; keeps the current items if that fails. */
  async load() {
    // Read once before waiting, so records and items belong to the same provider even if the user
    // switches meanwhile.
    const { activeProviderId: providerId } = this.#catalog
    const isWanted = this.#readings.begin()
    try {
      const records = providerId === undefined ? [] : await this.readRecords(providerId)
      const watched = providerId === undefined ? [] : await this.itemsOf(records, providerId)
      // After an `await` the code is outside the method's action, so it needs its own. Setting
      // both fields in one step keeps observers from seeing new records with old items.
      if (isWanted()) runInAction(() => Object.assign(this, { records, watched }))
    } catch (error) {
      log.warn(`[Catalog] recently watched ${this.#kind}:`, error)
    }
  }

  /** Hides the item until it is watched again, and deletes its watch history. */
  async hide(item: StreamItem, now = Date.now()) {
    // Takes effect at once, before anything is saved. A new object is needed because only the
    // reference is observed. `records` keeps the item's history until the next `load`.
    this.hidden = { ...this.hidden, [streamItemKey(item)]: now }
    await this.#preferences.set(catalogTraits[this.#kind].hiddenRecentsKey, JSON.stringify(this.hidden))
    // Without a provider there is no history to address, so the item is only hidden.
    if (item.providerId === null) return
    // History may be stored under any of the item's keys, so each is deleted, one after the other.
    for (const key of streamItemKeys(item)) {
      await this.#data.deleteWatchHistoryForStream(key, item.providerId)
    }
  }

  private get watchedParts(): ReadonlyMap<string, number> {
    const parts = new Map<string, number>()
    for (const { streamId, lastPosition, totalDuration } of this.records) {
      // Skipping very short or unknown durations also rules out a division by zero.
      if (lastPosition <= barelyBegunSeconds || totalDuration <= barelyBegunSeconds) continue
      const key = streamId.trim()
      // Keeps the furthest part, not the latest: records at 900 and 2700 of 3600 seconds give
      // 0.75. Positions beyond the end are capped at 1.
      parts.set(key, Math.max(parts.get(key) ?? 0, Math.min(1, lastPosition / totalDuration)))
    }
    return parts
  }

  /**
   * Unlike `watchedParts`, this ignores the duration, so an episode of unknown length still marks
   * its series.
   */
  private get begun(): ReadonlySet<string> {
    const begun = this.records.filter(({ lastPosition }) => lastPosition > barelyBegunSeconds)
    return new Set(begun.map(({ streamId }) => streamId.trim()))
  }

  private readRecords(providerId: number) {
    const { recentRecords } = catalogTraits[this.#kind]
    return this.#data.getRecentWatchHistoryByType(streamTypeOf(this.#kind), recentRecords, providerId)
  }

  private async itemsOf(records: WatchHistory[], providerId: number): Promise<WatchedItem[]> {
    const watches = recentWatches(records, { withFinished: catalogTraits[this.#kind].showsFinished })
    const keys = watches.map(({ key }) => key)
    // Without keys the database isn't queried at all.
    const items = keys.length ? await itemsWithKeys(this.#data, providerId, keys) : []
    // Lists each item under all its keys, since a watch may refer to any of them.
    const byKey = new Map(items.flatMap(item => streamItemKeys(item).map(key => [key, item])))
    // Follows the order of the watches, not that of the query result, and drops those whose item
    // is no longer found.
    return watches.flatMap(({ key, watchedAt }) => {
      const item = byKey.get(key)
      return item ? { item, watchedAt } : []
    })
  }
}

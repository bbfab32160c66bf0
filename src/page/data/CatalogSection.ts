import { action, makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { type ContentKind, type StreamItem, streamTypeOf } from '../../core/catalog'
import { log } from '../../core/log'
import type { DataApi } from '../../device/api'
import type { Favorites } from './Favorites'
import { itemsWithKeys } from './itemsWithKeys'
import type { ProvidersState } from './ProvidersState'

/** Name of the pseudo-group that contains everything. */
export const allGroups = 'TODOS'

export interface SectionFilter {
  readonly group: string
  readonly search: string
  readonly favoritesOnly: boolean
  /** Minimum number of items on the first page, so that it includes those the viewer had scrolled to. */
  readonly reach?: number
}

const everything: SectionFilter = { group: allGroups, search: '', favoritesOnly: false }

/** What was in sight when the window changed to or from the TV layout. The screen of the new layout continues there. */
export interface LeftPlace {
  readonly view: 'groups' | 'favorites' | 'recents'
  readonly group: string
  readonly search: string
  /** Index of the first visible item. */
  readonly index: number
}

/** Returns the filter that a screen needs now, or undefined if it needs nothing. */
export type SectionWish = () => SectionFilter | undefined

export interface SectionServices {
  providers: ProvidersState
  favorites: Favorites
  data: Pick<DataApi, 'findStreamsPage' | 'searchItems' | 'getStreamsByIds' | 'getStreamsInKeySet'>
  pageSize: number
}

/**
 * The section's items, their filter and the state of loading. Each step creates a new object, so that stale responses
 * no longer match.
 */
interface Load {
  readonly phase: 'firstPage' | 'ready' | 'nextPage' | 'failed'
  readonly filter: SectionFilter
  readonly providerId: number
  readonly edition: string
  readonly favoriteKeys: readonly string[]
  readonly pageSize: number
  readonly items: readonly StreamItem[]
  /** The filter for which `items` were loaded. */
  readonly shown: SectionFilter
  readonly hasMore: boolean
}

const nothing: readonly never[] = []

/** The active provider's channels, films or series, loaded page by page as the screens need them. */
export class CatalogSection {
  readonly kind: ContentKind
  /** Id of the provider whose items are being imported; see `isImporting`. */
  private importingId?: number = undefined
  private load?: Load = undefined
  /** The filters that the mounted screens ask for; the last one counts. */
  private wishes: readonly SectionWish[] = nothing
  #left?: LeftPlace
  #leftPlaying?: StreamItem | undefined
  readonly #services: SectionServices
  #running: Promise<unknown> = Promise.resolve()

  constructor(kind: ContentKind, services: SectionServices) {
    this.kind = kind
    this.#services = services
    makeAutoObservable<this, 'load' | 'wishes'>(
      this,
      { kind: false, load: observableRef, wishes: observableRef },
      { autoBind: true },
    )
    reaction(
      () => this.missing,
      missing => missing && this.start(appliedFilter(missing), missing.reach),
    )
  }

  /**
   * For films and series: true while they are being imported from the active provider's account, or while a refresh
   * loads those that an interrupted import left out. Always false for channels. For the import of an M3U list, see
   * `ImportNotifier.isImporting`.
   */
  get isImporting(): boolean {
    // During the first import, there is no active provider yet.
    const { activeProviderId = this.importingId } = this.#services.providers
    return this.importingId !== undefined && this.importingId === activeProviderId
  }

  setImporting(providerId: number, isImporting: boolean) {
    if (isImporting) this.importingId = providerId
    else if (this.importingId === providerId) this.importingId = undefined
  }

  /** The items loaded so far. While another filter loads, these are still the items of the previous filter. */
  get items(): readonly StreamItem[] {
    const load = this.load
    return load && load.providerId === this.#services.providers.activeProviderId ? load.items : nothing
  }

  get filter(): SectionFilter {
    return this.load?.filter ?? everything
  }

  /** The filter that `items` belong to. It differs from `filter` while the next filter is still loading. */
  get shownFilter(): SectionFilter {
    return this.load?.shown ?? everything
  }

  /** True if more items can be loaded for `shownFilter`. */
  get hasMore(): boolean {
    return this.load?.hasMore ?? false
  }

  /** True while the first or a further page is loading. */
  get isLoading(): boolean {
    return this.load?.phase === 'firstPage' || this.load?.phase === 'nextPage'
  }

  /**
   * True once the first page for the current filter has arrived. False again when the list changes, or if a later page
   * fails to load.
   */
  get isLoaded(): boolean {
    return this.isUpToDate && (this.load?.phase === 'ready' || this.load?.phase === 'nextPage')
  }

  /** True once the first page has arrived or failed to load. */
  get isSettled(): boolean {
    return this.isLoaded || this.hasFailed
  }

  get hasFailed(): boolean {
    return this.load?.phase === 'failed'
  }

  /** True once the items for this filter have arrived or failed to load, or if there is no list. */
  hasAnswered(filter: SectionFilter): boolean {
    return this.isShowing(filter) && this.load?.phase !== 'firstPage'
  }

  leavePlace(place: LeftPlace) {
    this.#left = place
  }

  takeLeftPlace(): LeftPlace | undefined {
    const left = this.#left
    this.#left = undefined
    return left
  }

  /** Keeps the channel that was playing in the preview, for the screen of the other layout. */
  leavePlaying(channel: StreamItem | undefined) {
    this.#leftPlaying = channel
  }

  takeLeftPlaying(): StreamItem | undefined {
    const left = this.#leftPlaying
    this.#leftPlaying = undefined
    return left
  }

  /** Loads again after a failure. */
  retry() {
    if (this.hasFailed) this.start(this.filter)
  }

  /**
   * Loads what a screen wants to see, until the returned function is called. `wish` may read observables; while it
   * returns undefined, nothing is loaded. The section loads when the wish changes, another list is chosen, new items
   * are stored or, if it shows only favourites, these change. After a failure it waits for one of these events, or for
   * `retry`. If several screens call this, only the last one's wish counts.
   */
  follow(wish: SectionWish): () => void {
    const own: SectionWish = () => wish()
    this.wishes = [...this.wishes, own]
    return action(() => {
      this.wishes = this.wishes.filter(other => other !== own)
    })
  }

  /** Loads the next page. Does nothing while a page is loading or after a failure. */
  async loadMore() {
    if (this.isLoaded && this.load?.phase === 'ready' && this.hasMore) {
      this.run({ ...this.load, phase: 'nextPage', pageSize: this.#services.pageSize })
    }
    await this.#running
  }

  /** Loads all remaining pages, in a few large steps. */
  async loadAll() {
    const { load } = this
    while (this.isLoaded && this.hasMore && this.load?.filter === load?.filter) {
      const before = this.items.length
      this.run({ ...this.load!, phase: 'nextPage', pageSize: 2000 })
      await this.#running
      if (this.items.length === before) return
    }
  }

  private get missing(): SectionFilter | undefined {
    const wanted = this.wishes.at(-1)?.()
    return wanted && !this.isShowing(wanted) ? wanted : undefined
  }

  /** True if this filter is already loaded, is loading or has failed to load, or if there is no list to load from. */
  private isShowing(filter: SectionFilter): boolean {
    if (this.#services.providers.activeProviderId === undefined) return true
    return this.isUpToDate && isSameFilter(this.filter, appliedFilter(filter))
  }

  private get isUpToDate(): boolean {
    const { providers, favorites } = this.#services
    if (this.load?.edition !== providers.edition) return false
    return !this.filter.favoritesOnly || this.load?.favoriteKeys === favorites.itemKeys
  }

  private start(filter: SectionFilter, newReach = 0) {
    const { providers, favorites } = this.#services
    const { activeProviderId: providerId, edition } = providers
    if (providerId === undefined || edition === undefined) return
    const { items, shownFilter: shown, hasMore } = this
    // Reloading the same filter loads as many items as before, which keeps the viewer's scroll position.
    const reach = isSameFilter(filter, this.filter) ? items.length : newReach
    this.run({
      phase: 'firstPage',
      filter,
      providerId,
      edition,
      favoriteKeys: favorites.itemKeys,
      pageSize: Math.max(reach, this.#services.pageSize),
      items,
      shown,
      hasMore,
    })
  }

  private run(load: Load) {
    this.load = load
    // Typing is faster than searching a large list, so intermediate searches are skipped.
    this.#running = load.filter.search
      ? this.#running.then(() => (this.load === load ? this.readPage(load) : undefined))
      : this.readPage(load)
  }

  private async readPage(load: Load) {
    const shown = load.phase === 'nextPage' ? load.items : nothing
    const next = await this.fetchPage(load, shown).then(
      ({ items, hasMore }): Partial<Load> => ({ phase: 'ready', items, shown: load.filter, hasMore }),
      (error): Partial<Load> => {
        log.warn(`[Catalog] ${this.kind}:`, error)
        return { phase: 'failed', items: shown, shown: load.filter, hasMore: shown.length > 0 }
      },
    )
    runInAction(() => {
      if (this.load === load) this.load = { ...load, ...next }
    })
  }

  /** Returns the new page together with the items already shown. */
  private async fetchPage(
    { filter, providerId, favoriteKeys, pageSize }: Load,
    shown: readonly StreamItem[],
  ): Promise<Pick<Load, 'items' | 'hasMore'>> {
    const { data } = this.#services
    const { group, search, favoritesOnly } = filter
    const type = streamTypeOf(this.kind)
    if (search) {
      const onlyKeys = favoritesOnly ? [...favoriteKeys] : undefined
      // Results come best first, so the next page is the same search with a higher limit.
      const limit = shown.length + pageSize
      const found = await data.searchItems({ phrase: search, providerId, kinds: [type], onlyKeys, limit })
      // The higher limit may change the order, but items already shown keep their place.
      const known = new Set(shown.map(({ id }) => id))
      const others = found[type].filter(({ id }) => !known.has(id))
      return { items: [...shown, ...others], hasMore: found[type].length === limit }
    }
    if (favoritesOnly) {
      const items = await itemsWithKeys(data, providerId, favoriteKeys)
      return { items: items.filter(item => item.type === type), hasMore: false }
    }
    const after = shown.at(-1)
    const items = await data.findStreamsPage({
      providerId,
      type,
      group: group === allGroups ? null : group,
      limit: pageSize,
      after: after ? { id: after.id, url: after.url, categoryName: after.categoryName } : null,
    })
    return { items: [...shown, ...items], hasMore: items.length === pageSize }
  }
}

/** The part of a filter that has an effect: searches and the favourites cover all groups. */
function appliedFilter({ group, search, favoritesOnly }: SectionFilter): SectionFilter {
  const phrase = search.trim()
  const isGrouped = !phrase && !favoritesOnly
  return { group: (isGrouped && group.trim()) || allGroups, search: phrase, favoritesOnly }
}

function isSameFilter(a: SectionFilter, b: SectionFilter): boolean {
  return a.group === b.group && a.search === b.search && a.favoritesOnly === b.favoritesOnly
}

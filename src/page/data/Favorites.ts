import { computed, makeObservable } from 'mobx'
import { addressInList } from '../../core/addresses/accounts'
import { type ContentKind, type StreamItem, streamItemKey, streamItemKeys } from '../../core/catalog'
import {
  type PersonalList,
  personalList,
  withListsFrom,
  withMovedFavorites,
  withPersonalList,
  withPersonalListOfOther,
} from '../../core/userPreferences'
import type { StreamData } from '../../device/api'
import type { ProvidersState } from './ProvidersState'
import type { UserPreferencesStore } from './UserPreferencesStore'

/** Preferences that store the favourite items. Channels and films share one. */
const itemLists = {
  live: 'favoriteStreamIds',
  movies: 'favoriteStreamIds',
  series: 'seriesFavoriteStreamIds',
} as const satisfies Record<ContentKind, PersonalList>

const groupLists = {
  live: 'favoriteCategories',
  movies: 'moviesFavoriteGroups',
  series: 'seriesFavoriteGroups',
} as const satisfies Record<ContentKind, PersonalList>

type FavoriteData = Pick<
  StreamData,
  'setStreamFavorite' | 'keepFavorite' | 'markFavoriteStreams' | 'getFavoriteMoves' | 'getStreamsInKeySet'
>

type MarkedItem = Pick<StreamItem, 'id' | 'url' | 'type'> &
  Partial<Pick<StreamItem, 'providerId' | 'name' | 'categoryName'>>

/**
 * The user's marks in the active provider's catalog: favourite items and groups, watched episodes. For an item from
 * another list, such as a recently watched one, the favourites of that list are used.
 */
export class Favorites {
  readonly #providers: ProvidersState
  readonly #preferences: UserPreferencesStore
  readonly #data: FavoriteData

  constructor(providers: ProvidersState, preferences: UserPreferencesStore, data: FavoriteData) {
    this.#providers = providers
    this.#preferences = preferences
    this.#data = data
    const kept = computed({ keepAlive: true })
    makeObservable<this, 'streams' | 'series' | 'episodes'>(this, {
      streams: kept,
      series: kept,
      episodes: kept,
    })
  }

  /** Observers redraw only when the result for this item changes. */
  isFavorite(item: MarkedItem): boolean {
    return computed(() => {
      const marked = this.#marksAround(item)
      return streamItemKeys(item).some(key => marked.has(key))
    }).get()
  }

  async toggleFavorite(item: MarkedItem) {
    const isFavorite = !this.isFavorite(item)
    const keys = streamItemKeys(item)
    const change = (marked: string[]) => {
      const others = marked.filter(key => !keys.includes(key))
      return isFavorite ? [...others, streamItemKey(item)] : others
    }
    await this.#change(itemListOf(item), change, item.providerId ?? undefined)
    if (item.id > 0 && (await this.#data.setStreamFavorite(item.id, isFavorite))) return
    // No stored item has this id: the item's page was opened before the list was last imported, or the item is only
    // known from the watch history.
    const providerId = item.providerId ?? this.#providers.activeProviderId ?? null
    await this.#data.keepFavorite({ name: '', categoryName: '', ...item, providerId }, isFavorite)
  }

  /**
   * The keys of the favourite items. Channels and films are stored together, so either kind returns the keys of both.
   * Returns the same array until they change.
   */
  keysOf(kind: ContentKind): readonly string[] {
    return this.#list(itemLists[kind])
  }

  /** Names of the favourite groups, in the user's order. */
  groupsOf(kind: ContentKind): readonly string[] {
    return this.#list(groupLists[kind])
  }

  isFavoriteGroup(kind: ContentKind, group: string): boolean {
    return this.groupsOf(kind).includes(group.trim())
  }

  async toggleFavoriteGroup(kind: ContentKind, group: string) {
    const name = group.trim()
    if (!name) return
    await this.#change(groupLists[kind], groups => toggled(groups, name))
  }

  async setFavoriteGroups(kind: ContentKind, groups: readonly string[]) {
    await this.#change(groupLists[kind], () => groups.map(group => group.trim()).filter(Boolean))
  }

  isEpisodeWatched(episodeId: string): boolean {
    return computed(() => this.episodes.has(episodeId.trim())).get()
  }

  async toggleEpisodeWatched(episodeId: string) {
    const id = episodeId.trim()
    if (id) await this.#change('watchedEpisodeIds', episodes => toggled(episodes, id))
  }

  /**
   * When a deleted list is added again, restores its favourites, watched marks and group filters, which are still
   * stored under its former id. Does nothing if the list already has favourites.
   */
  async #takeBackMarks(providerId: number) {
    if (this.keysOf('live').length || this.keysOf('series').length) return
    const { current } = this.#preferences
    const ids = new Set(this.#providers.providers.map(({ id }) => String(id)))
    for (const former of current.recentProviderKeys.filter(key => !ids.has(key))) {
      const keys = [...new Set(Object.values(itemLists))].flatMap(list =>
        personalList(current, list, Number(former)),
      )
      const addresses = keys.map(key => addressInList(key, providerId))
      if (!addresses.length || !(await this.#data.getStreamsInKeySet(providerId, addresses)).length) continue
      if (providerId !== this.#providers.activeProviderId) return
      return this.#preferences.update(latest => withListsFrom(latest, former, providerId))
    }
  }

  /** Updates favourites whose addresses changed when a list was imported again. */
  async followMoves() {
    const since = this.#preferences.current.followedFavoriteMoves
    const moves = await this.#data.getFavoriteMoves(since)
    if (moves.latest === since) return
    // A simultaneous call may have applied the moves already.
    const isDue = () => this.#preferences.current.followedFavoriteMoves === since
    await this.#preferences.update(current => (isDue() ? withMovedFavorites(current, moves) : {}))
  }

  /**
   * Marks the active list's favourites in the database if they aren't marked there yet, for example because the list
   * was deleted and added again.
   */
  async syncFavoriteFlagsToDatabase() {
    await this.followMoves()
    const { activeProviderId } = this.#providers
    if (activeProviderId === undefined) return
    await this.#takeBackMarks(activeProviderId)
    const keys = [...this.keysOf('live'), ...this.keysOf('series')]
    if (keys.length) await this.#data.markFavoriteStreams(activeProviderId, keys)
  }

  private get streams() {
    return new Set(this.#list('favoriteStreamIds'))
  }

  private get series() {
    return new Set(this.#list('seriesFavoriteStreamIds'))
  }

  private get episodes() {
    return new Set(this.#list('watchedEpisodeIds'))
  }

  #marksAround(item: MarkedItem): ReadonlySet<string> {
    const { providerId } = item
    if (providerId == null || providerId === this.#providers.activeProviderId) {
      return item.type === 'series' ? this.series : this.streams
    }
    return new Set(personalList(this.#preferences.current, itemListOf(item), providerId))
  }

  #list(list: PersonalList): string[] {
    return personalList(this.#preferences.current, list, this.#providers.activeProviderId)
  }

  async #change(
    list: PersonalList,
    change: (entries: string[]) => string[],
    providerId = this.#providers.activeProviderId,
  ) {
    if (providerId === undefined) return
    const store = providerId === this.#providers.activeProviderId ? withPersonalList : withPersonalListOfOther
    await this.#preferences.update(current =>
      store(current, list, providerId, change(personalList(current, list, providerId))),
    )
  }
}

const itemListOf = ({ type }: MarkedItem) => itemLists[type === 'series' ? 'series' : 'live']

function toggled(entries: string[], entry: string): string[] {
  return entries.includes(entry) ? entries.filter(other => other !== entry) : [...entries, entry]
}

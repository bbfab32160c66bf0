import { compareShallow, computed, makeObservable } from 'mobx'
import { addressInList } from '../../core/addresses/accounts'
import { type ContentKind, type StreamItem, streamItemKey, streamItemKeys } from '../../core/catalog'
import {
  groupLists,
  type PersonalList,
  personalList,
  type UserPreferences,
  withListsFrom,
  withMovedFavorites,
  withPersonalList,
  withPersonalListOfOther,
} from '../../core/userPreferences'
import type { StreamData } from '../../device/api'
import type { ProvidersState } from './ProvidersState'
import type { UserPreferencesStore } from './UserPreferencesStore'

/**
 * The preferences that store favourite items: one for channels and films, one for series. A favourite stays where it is
 * if the provider's list moves it to another section, so both are always read.
 */
const itemLists = ['favoriteStreamIds', 'seriesFavoriteStreamIds'] as const satisfies PersonalList[]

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
    makeObservable<this, 'marked' | 'episodes'>(this, {
      itemKeys: computed({ keepAlive: true, equals: compareShallow }),
      marked: kept,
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
    const providerId = item.providerId ?? this.#providers.activeProviderId
    const keys = streamItemKeys(item)
    const unmark = (marked: string[]) => marked.filter(key => !keys.includes(key))
    if (isFavorite) {
      const list = item.type === 'series' ? 'seriesFavoriteStreamIds' : 'favoriteStreamIds'
      await this.#change(list, marked => [...unmark(marked), streamItemKey(item)], providerId)
    } else {
      await Promise.all(itemLists.map(list => this.#change(list, unmark, providerId)))
    }
    if (item.id > 0 && (await this.#data.setStreamFavorite(item.id, isFavorite))) return
    // No stored item has this id: the item's page was opened before the list was last imported, or the item is only
    // known from the watch history.
    const missing = { name: '', categoryName: '', ...item, providerId: providerId ?? null }
    await this.#data.keepFavorite(missing, isFavorite)
  }

  /** The keys of the favourite channels, films and series. The same array until they change. */
  get itemKeys(): readonly string[] {
    return itemKeysIn(this.#preferences.current, this.#providers.activeProviderId)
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
    if (this.itemKeys.length) return
    const { current } = this.#preferences
    const ids = new Set(this.#providers.providers.map(({ id }) => String(id)))
    for (const former of current.recentProviderKeys.filter(key => !ids.has(key))) {
      const addresses = itemKeysIn(current, Number(former)).map(key => addressInList(key, providerId))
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
    const keys = [...this.itemKeys]
    if (keys.length) await this.#data.markFavoriteStreams(activeProviderId, keys)
  }

  private get marked() {
    return new Set(this.itemKeys)
  }

  private get episodes() {
    return new Set(this.#list('watchedEpisodeIds'))
  }

  #marksAround({ providerId }: MarkedItem): ReadonlySet<string> {
    if (providerId == null || providerId === this.#providers.activeProviderId) return this.marked
    return new Set(itemKeysIn(this.#preferences.current, providerId))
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

const itemKeysIn = (preferences: UserPreferences, providerId: number | undefined) =>
  itemLists.flatMap(list => personalList(preferences, list, providerId))

function toggled(entries: string[], entry: string): string[] {
  return entries.includes(entry) ? entries.filter(other => other !== entry) : [...entries, entry]
}

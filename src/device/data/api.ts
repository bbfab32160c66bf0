import type {
  IptvProvider,
  ResumeEntry,
  StreamExtras,
  StreamItem,
  StreamType,
  WatchHistory,
  WatchProgressRecord,
} from '../../core/catalog'
import type { GroupPatterns } from '../../core/groups/prefixFilter'
import type { Seasons } from '../../core/player/episodes'
import type { Wishes } from '../../core/search/ranking'
import type { KnownTitle } from '../../core/titles/sameTitle'
import type { FavoriteMoves } from '../../core/userPreferences'

/** Opens the store, which `DataApi` needs. */
export interface DatabaseApi {
  /**
   * Opens the store unless it is already open; simultaneous calls share one attempt. While another program has locked
   * the store, this waits, and calls `onLocked` every few seconds.
   */
  init(onLocked?: () => void): Promise<DatabaseStart>
  /** Cancels an `init` that takes too long, so that the next one starts afresh. */
  recoverFromInitTimeout(): Promise<void>
}

export interface DatabaseStart {
  /**
   * True if the stored data was corrupt or gone: the store is empty now, and the user has to add the lists again. Only
   * reported once.
   */
  databaseWasReset: boolean
}

/**
 * All stored lists, their items and the watch history. Fails with `DatabaseNotInitialised` while the store isn't open.
 */
export interface DataApi
  extends ProviderData,
    GroupData,
    StreamData,
    SearchData,
    TitleData,
    WatchHistoryData,
    StoreUpkeep {}

/**
 * Records from `getProviderById` and `saveProvider` include the list's password. So do those from `updateProvider` if
 * the changes contain any part of the list's address or account. All other records contain placeholders instead, and
 * saving such a record keeps the password.
 */
export interface ProviderData {
  /** Newest first. */
  getAllProviders(): Promise<IptvProvider[]>
  getProviderById(id: number): Promise<IptvProvider | null>
  /** Not called by the player itself: `healActiveProvider` also chooses a provider if none is active. */
  getActiveProvider(): Promise<IptvProvider | null>
  /** Whether any stored provider has a complete address or account. */
  hasUsableProvider(): Promise<boolean>
  /**
   * Stores the whole record, password included; a new one (id 0) gets an id. `isActive` only takes effect for a new
   * provider, and only while no other is active: normally, the import activates a provider.
   */
  saveProvider(provider: IptvProvider): Promise<IptvProvider>
  /**
   * Changes only the given fields, so that an import and a user who is editing don't overwrite each other. A change of
   * the list's address or account also clears `lastSyncAt`, so that the list is imported again. `isActive` is ignored.
   * Null if the provider is gone.
   */
  updateProvider(id: number, changes: ProviderChanges): Promise<IptvProvider | null>
  /** Makes this provider the only active one; with an unknown id, none is active afterwards. */
  setActiveProvider(id: number): Promise<void>
  /**
   * Returns the active provider. If there is none, returns the newest one imported successfully, or else the newest,
   * and makes it active if it has items.
   */
  healActiveProvider(): Promise<IptvProvider | null>
  /**
   * Removes a provider and everything that belongs to it. If the disk is full or the store is overloaded, removes
   * nothing and fails with a message for the user.
   */
  deleteProviderWithStreams(id: number): Promise<void>
  /** Removes lists that are still empty because their first import was interrupted, but only if another has items. */
  takeBackNewLists(): Promise<void>
}

export type ProviderChanges = Partial<Omit<IptvProvider, 'id'>>

export interface GroupData {
  /** The names of a provider's groups of one kind: a playlist's in list order, an account's in alphabetical order. */
  getDistinctCategories(providerId: number, type: StreamType): Promise<string[]>
  /** Forgets the group names kept in memory. */
  invalidateCategoryCache(providerId: number, type?: StreamType): Promise<void>
  /** Reads the group names cached on disk, and prepares searches and title lookups in the background. */
  restoreCategoryCacheForProvider(providerId: number): Promise<void>
}

export interface StreamData {
  /** Not called by the player itself, which asks for many items at once. */
  getStreamById(id: number): Promise<StreamItem | null>
  /** In the order of the ids; missing items are left out. */
  getStreamsByIds(ids: number[]): Promise<StreamItem[]>
  /** The provider's items with these addresses, in list order. */
  getStreamsInKeySet(providerId: number, addresses: string[]): Promise<StreamItem[]>
  /**
   * The current version of an item from a page opened before its list was re-imported. Null if the item is already
   * current, or gone.
   */
  findItemToday(item: StreamItem): Promise<StreamItem | null>
  /** Like `findItemToday`, for each of the items. In a large list, this is much faster than separate calls. */
  findItemsToday(items: readonly StreamItem[]): Promise<(StreamItem | null)[]>
  countStreamsByType(providerId: number): Promise<StreamCounts>
  /** Up to 50 channels, 50 films and 50 series. */
  getHomeSampleStreams(providerId: number): Promise<StreamItem[]>
  /** One page of a section: group by group, in list order within each group. */
  findStreamsPage(page: StreamsPageRequest): Promise<StreamItem[]>
  /** The provider's latest additions, each title once, without adult titles. */
  findLatestAdditions(request: LatestAdditionsRequest): Promise<StreamItem[]>
  /** Items of one kind from all providers: favourites first, then the newest. */
  findNewestStreams(type: StreamType, limit: number): Promise<StreamItem[]>

  /**
   * Marks or unmarks an item as a favourite. Returns false if no current item has this id, for example because the list
   * has been imported again: then call `keepFavorite`.
   */
  setStreamFavorite(id: number, isFavorite: boolean): Promise<boolean>
  /**
   * Stores or removes a favourite mark for an item without a current row: one from an earlier import, or one only known
   * from the watch history. The next import applies the stored marks to the list's items.
   */
  keepFavorite(item: FavoriteItem, isFavorite: boolean): Promise<void>
  /** Marks the items with these addresses as favourites; removes no marks. */
  markFavoriteStreams(providerId: number, addresses: string[]): Promise<void>
  /**
   * How addresses of favourites have changed since an earlier call. Pass the `latest` that it returned, or 0 for all
   * changes.
   */
  getFavoriteMoves(since: number): Promise<FavoriteMoves>
  /** Adds extra fields to an item; does nothing if it is gone. */
  mergeStreamExtras(id: number, extras: StreamExtras): Promise<void>
  /** Re-evaluates a provider's adult flags; returns how many changed. */
  reclassifyAdultFlags(providerId: number): Promise<number>
}

export type FavoriteItem = Pick<StreamItem, 'providerId' | 'url' | 'name' | 'type' | 'categoryName'>

export type StreamCounts = Record<'live' | 'movie' | 'series', number>

export interface LatestAdditionsRequest {
  providerId: number
  type: StreamType
  limit: number
  /** The user's group filter for this section. */
  filter: GroupPatterns
  /** Only groups with one of these words in their name. */
  called?: readonly string[]
}

export interface StreamsPageRequest {
  providerId: number
  type: StreamType
  /** All groups if empty or missing. */
  group?: string | null
  limit: number
  /** The last item of the previous page. */
  after?: Pick<StreamItem, 'id' | 'url' | 'categoryName'> | null
}

/** Searches the items of the stored lists, for the search screens and the search field of each section. */
export interface SearchData {
  /**
   * Finds items for a phrase as people type or say it, best first: names that match the whole phrase, items in groups
   * named like it, other matching names and groups, then matches for related words.
   */
  searchItems(query: ItemQuery): Promise<FoundItems>
}

export type SearchedKind = Exclude<StreamType, 'unknown'>

export interface ItemQuery extends Wishes {
  phrase: string
  /** All kinds by default. */
  kinds?: SearchedKind[]
  /** All lists by default. */
  providerId?: number
  /** Only items with these keys (`streamItemKey`). Ignored without `providerId`. */
  onlyKeys?: string[]
  /** Related words in addition to the built-in ones. Used unless a name or group matches the whole phrase. */
  related?: readonly string[]
  /** Maximum number of items of each kind. */
  limit: number
}

export interface FoundItems extends Record<SearchedKind, StreamItem[]> {
  /** True if a name or a group matches the whole phrase. */
  isAnswered: boolean
}

/** Finds the copies of films and series in a provider's list. Look up many titles in one call. */
export interface TitleData {
  /** The copies of each title, best first. */
  matchTitles(request: TitleLookup): Promise<StreamItem[][]>
  /** The best copy of each title. */
  findTitles(request: TitleLookup): Promise<(StreamItem | null)[]>
}

export interface TitleLookup {
  providerId: number
  type: 'movie' | 'series'
  titles: KnownTitle[]
  /** Only items of these groups. */
  groups?: string[]
  /** Copies in these languages come first, whatever their quality. */
  languages?: readonly string[]
  /** Maximum number of copies per title, 60 by default. */
  most?: number
}

export interface WatchHistoryData {
  saveWatchProgress(record: WatchProgressRecord): Promise<void>
  /** Newest first; for a series, the records of all its episodes. */
  findWatchHistoryForStream(streamId: string, providerId: number): Promise<WatchHistory[]>
  deleteWatchHistoryForStream(streamId: string, providerId: number): Promise<void>
  /** Newest first; a limit of 0 means 200. */
  getRecentWatchHistoryByType(type: StreamType, limit: number, providerId: number): Promise<WatchHistory[]>
  getRecentWatchHistoryForAllProviders(type: StreamType, limit: number): Promise<WatchHistory[]>
  /** The records of all kinds and providers, newest first. */
  getRecentWatchHistory(): Promise<WatchHistory[]>
  /**
   * How far the streams and episodes with these keys have been watched. Leaves out those that are finished, not started
   * or of unknown length.
   */
  getResumeProgress(keys: string[], providerId: number): Promise<ResumeProgress[]>
  clearWatchHistory(): Promise<void>
  /** Updates a series' watch history to the episode ids that its server uses now. */
  followEpisodes(series: string, seasons: Seasons): Promise<void>
  /** Calls the listener with an increasing number after each change, except those made by imports and migrations. */
  onWatchHistoryChange(listener: (revision: number) => void): Promise<Disposable>
}

export interface ResumeProgress extends ResumeEntry {
  key: string
}

export interface StoreUpkeep {
  /** Migrates old records and cleans up after deletions. Never fails. */
  runDatabaseMigrations(): Promise<void>
  /**
   * Removes all watch history and all favourites, but only once in the life of a store: later calls return false and do
   * nothing. With `wasDone`, only records that this has already happened.
   */
  clearPersonalLibraryRecords(wasDone: boolean): Promise<boolean>
}

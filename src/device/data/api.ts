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

/** The way to the store: `init` first, everything else is refused until then. */
export interface DatabaseApi {
  /**
   * Opens the store once; later and simultaneous calls share the same opening. `onLocked` is called every few seconds
   * while another program has locked the store, which is waited for.
   */
  init(onLocked?: () => void): Promise<DatabaseStart>
  /** The caller gave up waiting for `init`: ends that opening, so that the next `init` starts afresh. */
  recoverFromInitTimeout(): Promise<void>
}

export interface DatabaseStart {
  /** The old store could not be opened and an empty one took its place: the user has to import again. */
  databaseWasReset: boolean
}

/** Everything that is stored of lists, catalog and watching. Fails with a `DatabaseNotInitialised` before `init`. */
export interface DataApi
  extends ProviderData,
    GroupData,
    StreamData,
    SearchData,
    TitleData,
    WatchHistoryData,
    StoreUpkeep {}

/**
 * Only `getProviderById` gives the account of a list, for who edits it. Elsewhere placeholders stand for it, and a record
 * that is stored with them keeps its account.
 */
export interface ProviderData {
  /** Newest first. */
  getAllProviders(): Promise<IptvProvider[]>
  getProviderById(id: number): Promise<IptvProvider | null>
  getActiveProvider(): Promise<IptvProvider | null>
  /** Whether any stored provider has what a download needs. */
  hasUsableProvider(): Promise<boolean>
  /**
   * Stores the whole record, password included; a new one (id 0) comes back with its id. It is active only when no other
   * is: its import makes it the active one.
   */
  saveProvider(provider: IptvProvider): Promise<IptvProvider>
  /** Changes only the given fields, for notes of an import beside a user who edits. Null when the provider is gone. */
  updateProvider(id: number, changes: ProviderChanges): Promise<IptvProvider | null>
  /** Makes this provider the only active one; with an unknown id none is active afterwards. */
  setActiveProvider(id: number): Promise<void>
  /** The active provider. Without one, the best that is stored becomes active. */
  healActiveProvider(): Promise<IptvProvider | null>
  /** Removes a provider with everything of it. Fails with a text for the user when items had to stay. */
  deleteProviderWithStreams(id: number): Promise<void>
  /** Removes new lists whose first import ended with its window, before it brought anything. Without another they stay. */
  takeBackNewLists(): Promise<void>
}

export type ProviderChanges = Partial<Omit<IptvProvider, 'id'>>

export interface GroupData {
  /** The groups of a provider and kind, in the provider's order. */
  getDistinctCategories(providerId: number, type: StreamType): Promise<string[]>
  /** Forgets the group names kept in memory. */
  invalidateCategoryCache(providerId: number, type?: StreamType): Promise<void>
  /** Reads the group names kept on disk, and prepares in the background what is asked next: searches and titles. */
  restoreCategoryCacheForProvider(providerId: number): Promise<void>
}

export interface StreamData {
  getStreamById(id: number): Promise<StreamItem | null>
  /** In the order of the ids, without the missing ones. */
  getStreamsByIds(ids: number[]): Promise<StreamItem[]>
  /** The provider's items with these addresses, in the order of the list. */
  getStreamsInKeySet(providerId: number, addresses: string[]): Promise<StreamItem[]>
  /** For a page that was opened before its list was renewed. Null when the item is from the present list, or gone. */
  findItemToday(item: StreamItem): Promise<StreamItem | null>
  countStreamsByType(providerId: number): Promise<StreamCounts>
  /** Up to 50 channels, 50 films and 50 series. */
  getHomeSampleStreams(providerId: number): Promise<StreamItem[]>
  /** One page of a section: group by group, inside a group in the order of the list. */
  findStreamsPage(page: StreamsPageRequest): Promise<StreamItem[]>
  /** What the provider has added last, each title once and none for adults: for who comes to see what is new. */
  findLatestAdditions(request: LatestAdditionsRequest): Promise<StreamItem[]>
  /** Items of one kind of all providers: the favourites first, and what came last before the rest. */
  findNewestStreams(type: StreamType, limit: number): Promise<StreamItem[]>

  /** False when the item is from before its list was renewed. */
  setStreamFavorite(id: number, isFavorite: boolean): Promise<boolean>
  /** For such an item: the next renewal finds it in the list. */
  keepFavorite(item: FavoriteItem, isFavorite: boolean): Promise<void>
  /** Marks the items with these addresses; takes no mark away. */
  markFavoriteStreams(providerId: number, addresses: string[]): Promise<void>
  /** Where favourites have gone since the `latest` of an earlier answer; 0 for the beginning. */
  getFavoriteMoves(since: number): Promise<FavoriteMoves>
  /** Adds to the extra texts of an item; nothing when it is gone. */
  mergeStreamExtras(id: number, extras: StreamExtras): Promise<void>
  /** Judges the adult marks of a provider anew; answers how many changed. */
  reclassifyAdultFlags(providerId: number): Promise<number>
}

export type FavoriteItem = Pick<StreamItem, 'providerId' | 'url' | 'name' | 'type' | 'categoryName'>

export type StreamCounts = Record<'live' | 'movie' | 'series', number>

export interface LatestAdditionsRequest {
  providerId: number
  type: StreamType
  limit: number
  /** The user's group filter of the section. */
  filter: GroupPatterns
  /** Only groups with one of these words in their names. */
  called?: readonly string[]
}

export interface StreamsPageRequest {
  providerId: number
  type: StreamType
  /** Blank or missing: all groups. */
  group?: string | null
  limit: number
  /** The last item of the page before. */
  after?: Pick<StreamItem, 'id' | 'url' | 'categoryName'> | null
}

/** One search behind every field. */
export interface SearchData {
  /**
   * What a phrase means, as people type or say it, the best first: names that answer it, then items of groups that are
   * called so, then what words of the same topic find.
   */
  searchItems(query: ItemQuery): Promise<FoundItems>
}

export type SearchedKind = Exclude<StreamType, 'unknown'>

export interface ItemQuery extends Wishes {
  phrase: string
  /** Without: all kinds. */
  kinds?: SearchedKind[]
  /** Without: all lists. */
  providerId?: number
  /** Only items of the provider with these keys. */
  onlyKeys?: string[]
  /** Words that lead there, too, if no name or group says what was asked for; some are known here. */
  related?: readonly string[]
  /** Most items of each kind. */
  limit: number
}

export interface FoundItems extends Record<SearchedKind, StreamItem[]> {
  /** A name or a group says all that was asked for. */
  isAnswered: boolean
}

/** From a title to the user's own items. Many titles are one call. */
export interface TitleData {
  /** For each title its copies, best first. */
  matchTitles(request: TitleLookup): Promise<StreamItem[][]>
  /** For each title the best copy. */
  findTitles(request: TitleLookup): Promise<(StreamItem | null)[]>
}

export interface TitleLookup {
  providerId: number
  type: 'movie' | 'series'
  titles: KnownTitle[]
  /** Only items of these groups. */
  groups?: string[]
  /** Of each title; 60 unless said otherwise. */
  most?: number
}

export interface WatchHistoryData {
  saveWatchProgress(record: WatchProgressRecord): Promise<void>
  /** Newest first; for a series all of its episodes. */
  findWatchHistoryForStream(streamId: string, providerId: number): Promise<WatchHistory[]>
  deleteWatchHistoryForStream(streamId: string, providerId: number): Promise<void>
  /** Newest first; a limit of 0 means 200. */
  getRecentWatchHistoryByType(type: StreamType, limit: number, providerId: number): Promise<WatchHistory[]>
  getRecentWatchHistoryForAllProviders(type: StreamType, limit: number): Promise<WatchHistory[]>
  /** The records of all kinds and providers, newest first. */
  getRecentWatchHistory(): Promise<WatchHistory[]>
  /** What can be resumed of these streams or episodes, by the key that was asked for. */
  getResumeProgress(keys: string[], providerId: number): Promise<ResumeProgress[]>
  clearWatchHistory(): Promise<void>
  /** What was watched of a series follows its episodes to the ids that its server tells today. */
  followEpisodes(series: string, seasons: Seasons): Promise<void>
  /** Called with a growing number after every change of the history. */
  onWatchHistoryChange(listener: (revision: number) => void): Promise<Disposable>
}

export interface ResumeProgress extends ResumeEntry {
  key: string
}

export interface StoreUpkeep {
  /** Brings old records up to date and removes what deletions left behind. Never fails. */
  runDatabaseMigrations(): Promise<void>
  /**
   * Removes all watch history and all favourite marks, once in the life of a store: false when there was nothing to do.
   * With `wasDone` it only notes that it has happened.
   */
  clearPersonalLibraryRecords(wasDone: boolean): Promise<boolean>
}

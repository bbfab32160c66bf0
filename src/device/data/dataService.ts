import { RpcTarget } from 'capnweb'
import type {
  IptvProvider,
  StreamExtras,
  StreamItem,
  StreamType,
  WatchProgressRecord,
} from '../../core/catalog'
import type { Seasons } from '../../core/player/episodes'
import { AccountStore } from '../platform/accounts'
import { Listeners } from '../platform/remote'
import type { Secrets } from '../platform/secrets'
import type {
  DataApi,
  FavoriteItem,
  ItemQuery,
  LatestAdditionsRequest,
  ProviderChanges,
  StreamsPageRequest,
  TitleLookup,
} from './api'
import type { Connection } from './connection'
import { findItemsToday } from './FollowedItems'
import * as favorites from './favorites'
import { GroupNameCache } from './groupNameCache'
import * as groups from './groups'
import { findLatestAdditions } from './latestAdditions'
import { log } from './log'
import { Providers } from './providers'
import { deleteRetiredStreams } from './retiredStreams'
import { ItemSearch } from './search/ItemSearch'
import { isCorruptStoreError } from './storeErrors'
import * as streams from './streams'
import { Titles } from './titles'
import * as upkeep from './upkeep'
import * as history from './watchHistory'

const damagedItems: ProviderChanges = {
  lastSyncStatus: 'error',
  lastSyncMessage: 'Parte de la lista guardada está dañada. Vuelve a cargarla.',
}

/** Implements `DataApi`: one method per operation, using the functions of each table. */
export class DataService extends RpcTarget implements DataApi {
  readonly #connection: Connection
  readonly #providers: Providers
  readonly #groupNames: GroupNameCache
  readonly #titles: Titles
  readonly #documents: string
  readonly #search: ItemSearch
  readonly #historyListeners = new Listeners<number>()
  #historyRevision = 0

  constructor(
    connection: Connection,
    secrets: Secrets,
    documents: string,
    makeTitleKeys?: (edition: number) => Promise<void>,
  ) {
    super()
    this.#connection = connection
    this.#documents = documents
    this.#providers = new Providers(connection, new AccountStore(secrets))
    this.#groupNames = new GroupNameCache(documents)
    this.#titles = new Titles(connection, makeTitleKeys)
    this.#search = new ItemSearch(connection)
  }

  getAllProviders() {
    return this.#providers.all()
  }

  getProviderById(id: number) {
    return this.#providers.byId(id)
  }

  getActiveProvider() {
    return this.#providers.active()
  }

  hasUsableProvider() {
    return this.#providers.hasUsable()
  }

  saveProvider(provider: IptvProvider) {
    return this.#providers.save(provider)
  }

  updateProvider(id: number, changes: ProviderChanges) {
    return this.#providers.update(id, changes)
  }

  setActiveProvider(id: number) {
    return this.#providers.setActive(id)
  }

  healActiveProvider() {
    return this.#providers.healActive()
  }

  async deleteProviderWithStreams(id: number) {
    await this.#providers.remove(id)
    await this.#groupNames.remove(id)
    this.#historyChanged()
    // The list's items are no longer visible, so their rows are deleted in the background.
    deleteRetiredStreams(this.#connection).catch(error =>
      log(`the remaining items will be deleted at the next start: ${error}`),
    )
  }

  async takeBackNewLists() {
    for (const id of this.#providers.needless()) await this.deleteProviderWithStreams(id)
  }

  async getDistinctCategories(providerId: number, type: StreamType) {
    const listed = groups.getCategoryNames(this.#connection, providerId, type)
    const known = listed.length ? listed : this.#groupNames.get(providerId, type)
    const names = known?.length ? known : groups.groupNamesOfItems(this.#connection, providerId, type)
    this.#groupNames.set(providerId, type, names)
    return names
  }

  async invalidateCategoryCache(providerId: number, type?: StreamType) {
    this.#groupNames.invalidate(providerId, type)
  }

  async restoreCategoryCacheForProvider(providerId: number) {
    await this.#groupNames.restore(providerId)
    // Prepares searches and title lookups in advance, because they usually follow soon.
    this.#search.prepare().catch(error => log(`the search could not be prepared: ${error}`))
    this.#titles.prepare(providerId).catch(error => log(`the keys of titles could not be prepared: ${error}`))
  }

  async getStreamById(id: number) {
    return streams.getStreamById(this.#connection, id)
  }

  async getStreamsByIds(ids: number[]) {
    return streams.getStreamsByIds(this.#connection, ids)
  }

  async getStreamsInKeySet(providerId: number, addresses: string[]) {
    return streams.getStreamsInKeySet(this.#connection, providerId, addresses)
  }

  async findItemToday(item: StreamItem) {
    return findItemsToday(this.#connection, [item])[0]!
  }

  async findItemsToday(items: readonly StreamItem[]) {
    return findItemsToday(this.#connection, items)
  }

  async countStreamsByType(providerId: number) {
    return streams.countStreamsByType(this.#connection, providerId)
  }

  async getHomeSampleStreams(providerId: number) {
    return streams.getHomeSampleStreams(this.#connection, providerId)
  }

  async findStreamsPage(page: StreamsPageRequest) {
    try {
      return streams.findStreamsPage(this.#connection, page)
    } catch (error) {
      // Marks the list as damaged, so that the next start imports its items again.
      if (isCorruptStoreError(error)) await this.#providers.update(page.providerId, damagedItems)
      throw error
    }
  }

  findLatestAdditions(request: LatestAdditionsRequest) {
    return findLatestAdditions(this.#connection, request)
  }

  async findNewestStreams(type: StreamType, limit: number) {
    return streams.findNewestStreams(this.#connection, type, limit)
  }

  searchItems(query: ItemQuery) {
    return this.#search.search(query)
  }

  setStreamFavorite(id: number, isFavorite: boolean) {
    return favorites.setStreamFavorite(this.#connection, id, isFavorite)
  }

  keepFavorite(item: FavoriteItem, isFavorite: boolean) {
    return favorites.keepFavorite(this.#connection, item, isFavorite)
  }

  markFavoriteStreams(providerId: number, addresses: string[]) {
    return favorites.markFavoriteStreams(this.#connection, providerId, addresses)
  }

  async getFavoriteMoves(since: number) {
    return favorites.getFavoriteMoves(this.#connection, since)
  }

  mergeStreamExtras(id: number, extras: StreamExtras) {
    return streams.mergeStreamExtras(this.#connection, id, extras)
  }

  async reclassifyAdultFlags(providerId: number) {
    const changed = await streams.reclassifyAdultFlags(this.#connection, providerId)
    if (changed) this.#groupNames.clear()
    return changed
  }

  matchTitles(lookup: TitleLookup) {
    return this.#titles.match(lookup)
  }

  findTitles(lookup: TitleLookup) {
    return this.#titles.best(lookup)
  }

  async saveWatchProgress(record: WatchProgressRecord) {
    await history.saveWatchProgress(this.#connection, record)
    this.#historyChanged()
  }

  async followEpisodes(series: string, seasons: Seasons) {
    if (await history.followEpisodes(this.#connection, series, seasons)) this.#historyChanged()
  }

  async findWatchHistoryForStream(streamId: string, providerId: number) {
    return history.findWatchHistoryForStream(this.#connection, streamId, providerId)
  }

  async deleteWatchHistoryForStream(streamId: string, providerId: number) {
    await history.deleteWatchHistoryForStream(this.#connection, streamId, providerId)
    this.#historyChanged()
  }

  async getRecentWatchHistoryByType(type: StreamType, limit: number, providerId: number) {
    return history.getRecentWatchHistoryByType(this.#connection, type, limit, providerId)
  }

  async getRecentWatchHistoryForAllProviders(type: StreamType, limit: number) {
    return history.getRecentWatchHistoryForAllProviders(this.#connection, type, limit)
  }

  async getRecentWatchHistory() {
    return history.getRecentWatchHistory(this.#connection)
  }

  async getResumeProgress(keys: string[], providerId: number) {
    return history.getResumeProgress(this.#connection, keys, providerId)
  }

  async clearWatchHistory() {
    await history.clearWatchHistory(this.#connection)
    this.#historyChanged()
  }

  async onWatchHistoryChange(listener: (revision: number) => void) {
    return this.#historyListeners.add(listener)
  }

  async runDatabaseMigrations() {
    await upkeep.runDatabaseMigrations(this.#connection)
    await upkeep
      .removeOldTitleFiles(this.#documents)
      .catch(error => log(`files of earlier versions could not be deleted: ${error}`))
  }

  async clearPersonalLibraryRecords(wasDone: boolean) {
    const isCleared = await upkeep.clearPersonalLibraryRecords(this.#connection, wasDone === true)
    if (isCleared) this.#historyChanged()
    return isCleared
  }

  #historyChanged() {
    this.#historyListeners.emit(++this.#historyRevision)
  }
}

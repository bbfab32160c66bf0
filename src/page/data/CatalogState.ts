import { computed, makeObservable, observable, reaction, runInAction } from 'mobx'
import { type ContentKind, type IptvProvider, type StreamItem, streamItemKey } from '../../core/catalog'
import { log } from '../../core/log'
import type { Preferences } from '../../core/preferences'
import { wantedLanguages } from '../../core/titles/languages'
import {
  readUserPreferences,
  type UserPreferences,
  withLatestProvider,
  withoutPersonalLists,
  withoutProvider,
} from '../../core/userPreferences'
import type { DataApi, ParentalPinApi } from '../../device/api'
import { CatalogOverview } from './CatalogOverview'
import { CatalogSection } from './CatalogSection'
import { Favorites } from './Favorites'
import type { ImportedCatalog } from './ImportedCatalog'
import { ParentalControl } from './ParentalControl'
import { ProvidersState } from './ProvidersState'
import { RecentlyWatched } from './RecentlyWatched'
import { TitleLookups } from './TitleLookups'
import { type PreferencesChange, UserPreferencesStore } from './UserPreferencesStore'
import { upgradeStoredCatalog } from './upgradeStoredCatalog'

export interface CatalogServices {
  data: DataApi
  preferences: Preferences
  parentalPin: ParentalPinApi
  /** The programme guide: that of the active list, or else of the first list that has one. */
  guide: { configureXmltvEpgUrl(providers: readonly IptvProvider[]): void }
  /** The locale that the viewer prefers, such as "es-MX". */
  locale: { readonly preferred: string }
  isTvDevice: boolean
}

/**
 * The active provider's catalog and the user's data about it, shared by all screens. Its parts, such as `favorites` and
 * `overview`, are separate objects that share the same active list.
 */
export class CatalogState implements ImportedCatalog {
  readonly sections: Record<ContentKind, CatalogSection>
  readonly favorites: Favorites
  readonly recents: RecentlyWatched
  readonly titles: TitleLookups
  readonly parental: ParentalControl
  readonly overview: CatalogOverview
  /** True until the first attempt to read the user's lists has ended. */
  isSyncing = true
  /** Resolves when the first attempt to read the user's lists has ended, successfully or not. */
  readonly initialSyncDone: Promise<void>
  readonly #providers: ProvidersState
  readonly #preferences: UserPreferencesStore
  readonly #services: CatalogServices
  readonly #stopFollowing: () => void
  #initialSyncDone!: () => void

  constructor(services: CatalogServices) {
    const { data, preferences, parentalPin, isTvDevice } = services
    this.#services = services
    this.#providers = new ProvidersState(data)
    this.#preferences = new UserPreferencesStore(preferences)
    this.favorites = new Favorites(this.#providers, this.#preferences, data)
    this.recents = new RecentlyWatched(data, this.#providers)
    this.titles = new TitleLookups(this.#providers, data, () => this.languages)
    this.parental = new ParentalControl(this.#preferences, parentalPin)
    this.overview = new CatalogOverview(this.#providers, data)
    const pageSize = isTvDevice ? 60 : 120
    const shared = { providers: this.#providers, favorites: this.favorites, data, pageSize }
    this.sections = {
      live: new CatalogSection('live', shared),
      movies: new CatalogSection('movies', shared),
      series: new CatalogSection('series', shared),
    }
    this.initialSyncDone = new Promise(resolve => {
      this.#initialSyncDone = resolve
    })
    makeObservable(this, { isSyncing: observable, languages: computed({ keepAlive: true }) })
    // Delayed, because a visible screen requests its page at the same moment, and that has priority.
    this.#stopFollowing = reaction(
      () => this.#providers.edition,
      () => void this.overview.reload(),
      { delay: 10 },
    )
  }

  [Symbol.dispose]() {
    this.#stopFollowing()
    void this.recents[Symbol.dispose]()
  }

  /** The user's lists, newest first. */
  get providers(): readonly IptvProvider[] {
    return this.#providers.providers
  }

  get activeProvider(): IptvProvider | undefined {
    return this.#providers.activeProvider
  }

  get activeProviderId(): number | undefined {
    return this.#providers.activeProviderId
  }

  /** Changes with the active list and with its items. Code that loads data itself must reload when this changes. */
  get edition(): string | undefined {
    return this.#providers.edition
  }

  /**
   * Keeps an item on a screen up to date, such as the channel that is playing: if an import changes the item's address,
   * or already has, calls `replace` with its current version. Stops when the returned function is called.
   */
  followItem(kept: () => StreamItem | undefined, replace: (today: StreamItem) => void): () => void {
    const follow = async (): Promise<void> => {
      const item = kept()
      if (!item || item.id <= 0) return
      const today = await this.#services.data.findItemToday(item).catch(() => null)
      // The user has chosen another item in the meantime, perhaps from a list that still showed the old ones.
      if (kept() !== item) return follow()
      if (today && streamItemKey(today) !== streamItemKey(item)) runInAction(() => replace(today))
    }
    return reaction(
      () => this.edition,
      () => void follow(),
      { fireImmediately: true },
    )
  }

  /** The languages in which the viewer wants films and series, best first. */
  get languages(): readonly string[] {
    const groups = [...this.favorites.groupsOf('movies'), ...this.favorites.groupsOf('series')]
    return wantedLanguages(groups, this.#services.locale.preferred)
  }

  groupNamesForContentKind(kind: ContentKind): readonly string[] {
    return this.overview.of(kind).groupNames
  }

  get preferences(): UserPreferences {
    return this.#preferences.current
  }

  /** Changes the user's preferences. All code outside this folder uses this method. */
  updateUserPreferences(change: PreferencesChange): Promise<void> {
    return this.#preferences.update(change)
  }

  /**
   * Reads the user's lists; returns false if they can't be read. Screens update automatically if the active list
   * changes.
   */
  async listsChanged(): Promise<boolean> {
    const wereRead = await quietly('lists', this.#readLists())
    if (this.isSyncing) await this.#firstRead()
    return wereRead
  }

  /** Call when stored items have been replaced. Screens reload, and show the old items until the new ones arrive. */
  async itemsChanged() {
    // Requested before the screens reload, so that favourites already have their new addresses when the new items
    // appear.
    const followed = this.#followFavorites()
    this.#providers.itemsChanged()
    await followed
    await this.listsChanged()
  }

  /** Makes this list the active one. */
  async activateProvider(providerId: number) {
    await this.#services.data.setActiveProvider(providerId)
    await this.listsChanged()
  }

  /**
   * Deletes a list with its items, watch history and credentials. Its favourites stay in the user's preferences, and
   * are restored if the list is added again. Fails with a message for the user if the database can't be changed, for
   * example because the disk is full.
   */
  async deleteProviderAndSync({ id }: Pick<IptvProvider, 'id'>) {
    try {
      await this.#services.data.deleteProviderWithStreams(id)
    } finally {
      await this.itemsChanged()
    }
  }

  /** Deletes a list like `deleteProviderAndSync`, but also its favourites, watched marks and group filters. */
  async forgetList(list: Pick<IptvProvider, 'id'>) {
    await this.deleteProviderAndSync(list)
    await this.updateUserPreferences(current => withoutProvider(current, list.id))
  }

  /** Deletes all data of a user who has left for good: lists, history, favourites, settings and PIN. */
  async forgetUser() {
    const { data } = this.#services
    try {
      for (const { id } of await data.getAllProviders()) await data.deleteProviderWithStreams(id)
      await data.clearWatchHistory()
      await this.parental.removePin()
      await this.updateUserPreferences(readUserPreferences({}))
    } finally {
      await this.itemsChanged()
    }
  }

  setVodLoadingFlags(providerId: number, series: boolean, movies: boolean) {
    this.sections.series.setImporting(providerId, series)
    this.sections.movies.setImporting(providerId, movies)
  }

  async syncFavoriteFlagsToDatabase() {
    await quietly('favourite marks', this.favorites.syncFavoriteFlagsToDatabase())
  }

  scheduleRecentWatchCacheSync() {
    return this.recents.sync()
  }

  /**
   * Clears the favourites, favourite groups, watched marks and watch history of all lists, only once per database. With
   * `wasDone` it only records in the database that this has happened.
   */
  async resetPersonalLibraryState(wasDone: boolean) {
    const isCleared = await this.#services.data.clearPersonalLibraryRecords(wasDone)
    if (isCleared) await this.updateUserPreferences(withoutPersonalLists)
  }

  /**
   * Called after the first attempt to read the lists: checks whether a parental PIN is stored, loads the recently
   * watched items, and migrates data of older versions.
   */
  async #firstRead() {
    await quietly('parental PIN', this.parental.load())
    if (!this.isSyncing) return
    runInAction(() => (this.isSyncing = false))
    this.#initialSyncDone()
    void this.recents.sync()
    await quietly('upgrade', this.#upgrade())
  }

  /** Updates favourites whose addresses have changed. Must run before anything from the lists is shown. */
  async #followFavorites() {
    await quietly('favourites', this.favorites.followMoves())
  }

  async #readLists() {
    const { data, guide } = this.#services
    if (this.isSyncing) await this.#followFavorites()
    await this.#providers.reload()
    if (this.providers.length && !this.activeProvider && (await data.healActiveProvider())) {
      await this.#providers.reload()
    }
    guide.configureXmltvEpgUrl(this.providers)
    const { activeProviderId, preferences } = this
    if (activeProviderId === undefined) return
    const changed = withLatestProvider(preferences, activeProviderId)
    if (changed !== preferences) await quietly('latest list', this.updateUserPreferences(changed))
  }

  async #upgrade() {
    const { preferences, data } = this.#services
    const changed = await upgradeStoredCatalog(this.#providers, this.favorites, preferences, data)
    if (changed) await this.itemsChanged()
  }
}

async function quietly(what: string, work: Promise<unknown>): Promise<boolean> {
  try {
    await work
    return true
  } catch (error) {
    log.warn(`[Catalog] ${what}:`, error)
    return false
  }
}

/*
 * Keeps a sample of films and series from the favourite groups, ready for a screen to show as
 * rows. `refresh` compares a text describing the current data with the one behind the present
 * sample, and asks the device only if they differ. `Latest` decides which response still counts,
 * so a slow older load can't overwrite a newer one or a cleared state. The previous titles stay in
 * place while a load runs and after it fails.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { StreamItem } from '../../core/catalog'
import { type Clock, systemClock } from '../../core/clock'
import { Latest } from '../../core/latest'
import { log } from '../../core/log'
import { seedOf } from '../../core/random'
import { isoDate } from '../../core/time/dateText'
import type { SearchSuggestions } from '../../device/api'
import type { CatalogState } from '../data/CatalogState'

export type SuggestionCatalog = Pick<CatalogState, 'activeProviderId' | 'edition'> & {
  favorites: Pick<CatalogState['favorites'], 'groupsOf'>
}

export interface SuggestionRow {
  kind: 'movies' | 'series'
  items: readonly StreamItem[]
}

interface Options {
  titlesPerKind: number
  /**
   * Seed for choosing titles: the same seed gives the same titles. By default it depends on the day, the provider and
   * the favourite groups.
   */
  seed?: (day: Date) => number
}

/** Suggests titles from the user's favourite groups, with a new selection each day. */
export class FavoriteGroupSuggestions {
  movies: readonly StreamItem[] = []
  series: readonly StreamItem[] = []
  isLoading = false
  /** Identifies the data that the suggestions were made from. */
  private madeFrom = ''
  readonly #loads = new Latest()
  readonly #catalog: SuggestionCatalog
  readonly #search: SearchSuggestions
  readonly #clock: Clock
  readonly #options: Options

  constructor(
    catalog: SuggestionCatalog,
    search: SearchSuggestions,
    options: Options,
    clock: Clock = systemClock,
  ) {
    this.#catalog = catalog
    this.#search = search
    this.#options = options
    this.#clock = clock
    // The lists are only ever replaced as a whole, so their references are observed and not the
    // titles inside them.
    makeAutoObservable(this, { movies: observableRef, series: observableRef })
  }

  get rows(): SuggestionRow[] {
    const rows: SuggestionRow[] = [
      { kind: 'movies', items: this.movies },
      { kind: 'series', items: this.series },
    ]
    // A kind without titles gets no row.
    return rows.filter(({ items }) => items.length)
  }

  get movieGroups(): readonly string[] {
    return this.#catalog.favorites.groupsOf('movies')
  }

  get seriesGroups(): readonly string[] {
    return this.#catalog.favorites.groupsOf('series')
  }

  get hasFavoriteGroups(): boolean {
    return this.movieGroups.length + this.seriesGroups.length > 0
  }

  /** Loads new suggestions if the day, the provider's list or the favourite groups have changed. */
  async refresh() {
    const { activeProviderId: providerId, edition } = this.#catalog
    const { movieGroups, seriesGroups } = this
    if (!this.hasFavoriteGroups || providerId === undefined) return this.clear()
    // Also the source of the default seed. The groups are joined with a control character, which
    // is unlikely in a name, so that different lists don't give the same text.
    const key = [
      isoDate(this.#clock.now()),
      providerId,
      movieGroups.join('\u001f'),
      seriesGroups.join('\u001f'),
    ].join('|')
    // The edition is left out of the seed: a changed list is sampled again, but with the same seed
    // for that day.
    const madeFrom = `${key}|${edition}`
    if (madeFrom === this.madeFrom) return
    // Set before the request, so a second call with the same data returns at once instead of
    // loading twice.
    this.madeFrom = madeFrom
    this.isLoading = true
    const { titlesPerKind, seed } = this.#options
    // From here on, the `isWanted` of any earlier load gives false.
    const isWanted = this.#loads.begin()
    try {
      const sample = await this.#search.sampleFavoriteGroupTitles({
        providerId,
        movieGroups: [...movieGroups],
        seriesGroups: [...seriesGroups],
        limit: titlesPerKind,
        seed: seed?.(new Date(this.#clock.now())) ?? seedOf(key),
      })
      // Needs its own action because it runs after an await. Both kinds change in one step.
      if (isWanted()) runInAction(() => Object.assign(this, sample))
    } catch (error) {
      log.warn('[Search] suggestions:', error)
      // Makes the next refresh try again.
      if (isWanted()) runInAction(() => (this.madeFrom = ''))
    } finally {
      // An outdated load must not clear the flag while a newer one is still running.
      if (isWanted()) runInAction(() => (this.isLoading = false))
    }
  }

  private clear() {
    // Without this, a response still on its way would fill the lists again after they were
    // emptied.
    this.#loads.end()
    this.movies = []
    this.series = []
    this.isLoading = false
    this.madeFrom = ''
  }
}

import { action, computed, makeObservable, observable, reaction } from 'mobx'
import { SingleTimer, systemClock } from '../../core/clock'
import { mixTitles } from '../../core/discovery/mixTitles'
import type { Preferences } from '../../core/preferences'
import { seededRandom } from '../../core/random'
import { isSameDay } from '../../core/time/dateText'
import type { TmdbListName } from '../../device/api'
import { type HomeLists, type HomeTitle, keyOfTitle, metadataService } from './HomeLists'
import { HomeRow } from './HomeRow'

interface Options {
  most: number
  /** How long each title is shown. */
  stepMs: number
  /** Age at which `refresh()` replaces the titles, even on the same day. A new day always replaces them. */
  refreshMs?: number
  /** If set, the titles are stored here, and the next start shows them while new ones load. */
  preferences?: Preferences
}

const storeKey = 'featured_titles'

/** The large titles at the top of a home screen, which rotate while they are visible. */
export class FeaturedTitles extends HomeRow<HomeTitle> {
  index = 0
  /** Called when it is time for another title. Screens that animate the change replace this function. */
  moveTo = (index: number) => this.show(index)
  readonly #lists: Pick<HomeLists, 'source' | 'fetchTmdbList'>
  readonly #options: Options
  readonly #timer: SingleTimer
  #isSeen = false
  #isMixedAnew = false

  constructor(lists: Pick<HomeLists, 'source' | 'fetchTmdbList'>, options: Options, clock = systemClock) {
    const { refreshMs = Number.POSITIVE_INFINITY } = options
    super(
      {
        source: () => lists.source,
        load: () => this.#mix(),
        // Which lists are used depends on the day of the week.
        isOld: (now, loadedAt) => now - loadedAt >= refreshMs || !isSameDay(now, loadedAt),
      },
      clock,
    )
    this.#lists = lists
    this.#options = options
    this.#timer = new SingleTimer(clock)
    this.#takeStored()
    makeObservable(this, { index: observable, current: computed, show: action })
  }

  get current(): HomeTitle | undefined {
    return this.items[this.index]
  }

  show(index: number) {
    this.index = Math.max(0, Math.min(index, this.items.length - 1))
  }

  /** Loads new titles and starts with the first of them. Called when the viewer returns to the TV home. */
  async mixAnew() {
    this.#isMixedAnew = true
    await this.load()
    this.#isMixedAnew = false
  }

  /**
   * If there are no titles, tries to load them again after each import, until the returned function is called. While
   * they load, the home screen doesn't say that there is nothing to show.
   */
  followImports(imports: { readonly isImporting: boolean }): () => void {
    return reaction(
      () => imports.isImporting,
      isImporting => {
        if (!isImporting && this.items.length === 0) void this.load()
      },
    )
  }

  /** Starts or stops the rotation when the titles become visible or hidden. */
  setSeen(isSeen: boolean) {
    this.#isSeen = isSeen
    this.restartTimer()
  }

  /** Restarts the time for which the current title is shown. */
  restartTimer() {
    if (this.#isSeen) this.#timer.start(this.#options.stepMs, () => this.#step())
    else this.#timer.stop()
  }

  /**
   * Replaces the titles, but keeps the current one and puts it first, unless the new ones come from another list or
   * service, or `mixAnew` was called. A title from the user's own list is kept only if the new ones include it.
   */
  protected override take(titles: readonly HomeTitle[], owner: string) {
    const shown = owner === this.owner && !this.#isMixedAnew ? this.current : undefined
    const first = shown?.own ? copyAmong(titles, shown) : shown
    const others = titles.filter(title => !first || keyOfTitle(title) !== keyOfTitle(first))
    super.take(first ? [first, ...others].slice(0, this.#options.most) : titles, owner)
    this.index = 0
    this.restartTimer()
    // Titles from the user's own list load immediately, so they aren't stored.
    const stored = owner === metadataService ? this.items : []
    void this.#options.preferences?.set(storeKey, JSON.stringify(stored))
  }

  async #mix() {
    const now = this.clock.now()
    const lists = await Promise.all(featuredLists(now).map(name => this.#lists.fetchTmdbList(name)))
    if (lists.every(list => !list)) return undefined
    const [movies = [], series = []] = lists.map(list => list?.items)
    const items = mixTitles(movies, series, this.#options.most, seededRandom(now))
    return { items, isPart: lists.some(list => !list || list.isPart) }
  }

  #takeStored() {
    const stored = this.#options.preferences?.get(storeKey)
    if (typeof stored !== 'string') return
    try {
      this.items = JSON.parse(stored)
      this.owner = metadataService
      this.isLoading = this.items.length === 0
    } catch {
      // Unreadable titles are ignored, because new ones will load in a moment.
    }
  }

  #step() {
    if (this.items.length > 1) this.moveTo((this.index + 1) % this.items.length)
    this.restartTimer()
  }
}

/** Finds the shown title among new ones, even if it is now represented by another copy. */
const copyAmong = (titles: readonly HomeTitle[], shown: HomeTitle) =>
  titles.find(title => keyOfTitle(title) === keyOfTitle(shown)) ??
  titles.find(({ media_type, title }) => media_type === shown.media_type && title === shown.title)

/** Tuesday and Thursday: trending today. Weekends: top rated. Other days: trending this week. */
function featuredLists(time: number): [movies: TmdbListName, series: TmdbListName] {
  const day = new Date(time).getDay()
  if (day === 2 || day === 4) return ['trendingMoviesDay', 'trendingSeriesDay']
  if (day === 0 || day === 6) return ['topRatedMovies', 'topRatedSeries']
  return ['trendingMoviesWeek', 'trendingSeriesWeek']
}

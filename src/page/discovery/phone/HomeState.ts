import { action, makeObservable, observable, observableRef, runInAction } from 'mobx'
import type { TitleKind } from '../../../core/catalog'
import { platformsForRegion, type StreamingPlatform } from '../../../core/discovery/streamingPlatforms'
import { kindOfTmdbItem } from '../../../core/discovery/tmdbItem'
import { Latest } from '../../../core/latest'
import type { DiscoveryApi, TmdbListName } from '../../../device/api'
import type { AppObjects } from '../../window/AppObjects'
import { FeaturedTitles } from '../FeaturedTitles'
import { HomeLists, type HomeTitle, ownTitles } from '../HomeLists'
import { HomeRow } from '../HomeRow'
import { PlatformNews } from '../PlatformNews'
import { pickFavoriteGroupItems } from './pickFavoriteGroupItems'

/**
 * What the rows of the phone and tablet home show: this week's trending films and the series airing today (without a
 * key for the metadata service, the latest additions to the user's list), or picks from the user's favourite groups.
 */
export type HomeRowsMode = 'trending' | 'discover'

const minute = 60_000

/** What the phone and tablet home shows, except for the titles to resume. */
export class HomeState {
  readonly lists: HomeLists
  readonly featured: FeaturedTitles
  readonly news: PlatformNews
  readonly rows: Record<HomeRowsMode, Record<TitleKind, HomeRow<HomeTitle>>>
  rowsMode: HomeRowsMode = 'trending'
  /** Empty until the device has reported its region. */
  region = ''
  /** YouTube key of the current featured title's trailer, if it has one. */
  trailerKey?: string = undefined
  /** Logo addresses of streaming services, by the metadata service's id. */
  logos: Record<number, string> = {}
  readonly #discovery: DiscoveryApi
  readonly #trailers = new Latest()

  constructor(app: Pick<AppObjects, 'catalog' | 'device'>) {
    const { discovery } = app.device
    const lists = new HomeLists(app)
    this.#discovery = discovery
    this.lists = lists
    this.featured = new FeaturedTitles(lists, { most: 10, stepMs: 8000, refreshMs: 30 * minute })
    this.news = new PlatformNews({ lists, discovery }, { most: 24, orTrending: true })
    const trending = (name: TmdbListName) =>
      new HomeRow({ source: () => lists.source, load: () => lists.fetchTmdbList(name) })
    const picks = (kind: TitleKind) =>
      new HomeRow({
        source: () => lists.ownList,
        load: async () => {
          const items = await pickFavoriteGroupItems({ ...app, lists }, kind)
          return { items: ownTitles(kind, items) }
        },
      })
    this.rows = {
      trending: { movie: trending('trendingMoviesWeek'), series: trending('airingTodaySeries') },
      discover: { movie: picks('movie'), series: picks('series') },
    }
    makeObservable(this, {
      rowsMode: observable,
      region: observable,
      logos: observableRef,
      trailerKey: observable,
      setRegion: action,
      setRowsMode: action,
    })
  }

  /** Sets the country, which determines the streaming platforms, and shows the titles of the first platform. */
  setRegion(region: string) {
    this.region = region
    void this.news.show(platformsForRegion('phone', region)[0], region)
  }

  setRowsMode(mode: HomeRowsMode) {
    this.rowsMode = mode
    this.#refreshRows()
  }

  /** Shows the titles of a streaming platform. Selecting the current platform again deselects it. */
  selectHomePlatform(platform: StreamingPlatform) {
    void this.news.show(platform === this.news.platform ? undefined : platform, this.region)
  }

  /** Finds out whether the current title has a trailer. */
  async lookForTrailer(title: HomeTitle) {
    const isWanted = this.#trailers.begin()
    runInAction(() => (this.trailerKey = undefined))
    if (title.own) return
    const key = await this.#discovery
      .fetchTrailerKey(kindOfTmdbItem(title), Number(title.id))
      .catch(() => null)
    if (isWanted()) runInAction(() => (this.trailerKey = key || undefined))
  }

  setSeen(isSeen: boolean) {
    this.featured.setSeen(isSeen)
  }

  refresh() {
    void this.featured.refresh()
    void this.news.refresh()
    this.#refreshRows()
    if (this.lists.hasKey) void this.#loadLogos()
  }

  #refreshRows() {
    const { movie, series } = this.rows[this.rowsMode]
    void movie.refresh()
    void series.refresh()
  }

  async #loadLogos() {
    if (Object.keys(this.logos).length > 0) return
    const logos = await this.#discovery.fetchProviderLogos().catch(() => ({}))
    runInAction(() => (this.logos = logos))
  }
}

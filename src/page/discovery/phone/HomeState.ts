import { action, makeObservable, observable, observableRef, runInAction } from 'mobx'
import type { StreamingPlatform } from '../../../core/discovery/streamingPlatforms'
import { kindOfTmdbItem, type TmdbItem } from '../../../core/discovery/tmdbItem'
import { Latest } from '../../../core/latest'
import type { DiscoveryApi } from '../../../device/api'
import { DailyRow } from '../DailyRow'
import { FeaturedTitles } from '../FeaturedTitles'
import { PlatformNews } from '../PlatformNews'

/** The rows of the phone and tablet home: what everybody watches, or picks from the user's favourite groups. */
export type HomeRowsMode = 'trending' | 'discover'

const minute = 60_000

/** What the home of phones and tablets shows of the world outside the user's lists. */
export class HomeState {
  readonly featured: FeaturedTitles
  readonly news: PlatformNews
  readonly trending: Record<'movies' | 'series', DailyRow<TmdbItem>>
  rowsMode: HomeRowsMode = 'trending'
  /** Empty until the device has told where it is. */
  region = ''
  /** Of the platforms, by their ids. */
  logos: Record<number, string> = {}
  readonly #discovery: DiscoveryApi
  readonly #trailers = new Latest()

  constructor(discovery: DiscoveryApi) {
    this.#discovery = discovery
    this.featured = new FeaturedTitles(discovery, { most: 10, stepMs: 8000, refreshMs: 30 * minute })
    this.news = new PlatformNews(discovery, { most: 24, orTrending: true })
    this.trending = {
      movies: new DailyRow(() => discovery.fetchTmdbList('trendingMoviesWeek')),
      series: new DailyRow(() => discovery.fetchTmdbList('airingTodaySeries')),
    }
    makeObservable(this, {
      rowsMode: observable,
      region: observable,
      logos: observableRef,
      setRegion: action,
      setRowsMode: action,
    })
  }

  setRegion(region: string) {
    this.region = region
  }

  setRowsMode(mode: HomeRowsMode) {
    this.rowsMode = mode
    this.#refreshRows()
  }

  /** Chosen again, a platform is put away. */
  selectHomePlatform(platform: StreamingPlatform) {
    void this.news.show(platform === this.news.platform ? undefined : platform, this.region)
  }

  /** Of a YouTube video. Who has gone elsewhere meanwhile doesn't want it any more. */
  async trailerKeyOf(title: TmdbItem): Promise<string | null> {
    const isWanted = this.#trailers.begin()
    const key = await this.#discovery
      .fetchTrailerKey(kindOfTmdbItem(title), Number(title.id))
      .catch(() => null)
    return isWanted() ? key : null
  }

  setSeen(isSeen: boolean) {
    this.featured.setSeen(isSeen)
    if (!isSeen) this.#trailers.end()
  }

  refresh() {
    void this.featured.refresh()
    void this.news.refresh()
    void this.#loadLogos()
    this.#refreshRows()
  }

  #refreshRows() {
    if (this.rowsMode !== 'trending') return
    void this.trending.movies.refresh()
    void this.trending.series.refresh()
  }

  async #loadLogos() {
    if (Object.keys(this.logos).length > 0) return
    const logos = await this.#discovery.fetchProviderLogos().catch(() => ({}))
    runInAction(() => (this.logos = logos))
  }
}

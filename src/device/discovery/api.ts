import type { SeriesInfo, StreamItem, TitleKind } from '../../core/catalog'
import type { TmdbDetails } from '../../core/discovery/tmdbDetails'
import type { TmdbItem } from '../../core/discovery/tmdbItem'
import type { OfferKind, WatchProviders } from '../../core/discovery/watchProviders'

/**
 * Information on films and series beyond the user's lists. Only the search and the offers can fail: anything else that
 * can't be loaded is empty or null. The device caches the answers, so request them again instead of caching them in the
 * page.
 */
export interface DiscoveryApi {
  /** Without a key, the metadata service is never contacted, and everything from it is empty. */
  hasMetadataKey(): Promise<boolean>

  fetchTmdbList(name: TmdbListName): Promise<TmdbItem[]>
  /** The most popular titles in a genre; `genres` has the ids, one for films and one for series. */
  discoverByGenrePage(kind: TitleKind, genreId: number, options?: GenrePageOptions): Promise<TmdbPage>
  /** Up to 24 popular titles on a streaming service in a country: the same ones all day, others tomorrow. */
  loadPlatformNewsDaily(watchProviderId: number, region: string): Promise<TmdbItem[]>
  /** Films and series with a matching title, films first. Fails if the service doesn't answer. */
  searchTmdbTitles(text: string): Promise<TmdbItem[]>
  /** Logo addresses of streaming services by id. */
  fetchProviderLogos(): Promise<Record<number, string>>

  fetchTmdbDetails(kind: TitleKind, tmdbId: number): Promise<TmdbDetails | null>
  /** A film's synopsis, in English if there is none in the device's language. */
  movieOverviewForTmdbId(tmdbId: number): Promise<string | null>
  /** The key of a YouTube video. */
  fetchTrailerKey(kind: TitleKind, tmdbId: number): Promise<string | null>
  fetchSimilarTitles(kind: TitleKind, tmdbId: number): Promise<TmdbItem[]>
  /**
   * Streaming services that have the title. Without a region, or if there are none in it, those in the device's
   * country. Fails if the service doesn't answer.
   */
  fetchWatchProviders(kind: TitleKind, tmdbId: number, region?: string): Promise<WatchProviders>

  /** The metadata service's id for a film or series in the user's lists. Screens use the page's `findTmdbId`. */
  findTmdbMatch(item: TitleItem): Promise<TmdbMatch | null>

  /** Seasons and episodes, by the series' stream address. Screens use `SeriesInfoCache`. */
  fetchXtreamSeriesInfo(address: string): Promise<SeriesInfo | null>

  /** Counts clicks that lead to a streaming service, on this device only. */
  countProviderClick(watchProviderId: number, name: string): Promise<void>
  recordAttributionEvent(click: AttributionClick): Promise<void>
}

/** Trending titles of the week or day are worldwide; all other lists are for the device's country. */
export type TmdbListName =
  | 'trendingMoviesWeek'
  | 'trendingSeriesWeek'
  | 'trendingMoviesDay'
  | 'trendingSeriesDay'
  | 'topRatedMovies'
  | 'topRatedSeries'
  | 'upcomingMovies'
  | 'airingTodaySeries'

export interface GenrePageOptions {
  /** The device's country by default. */
  region?: string
  /** Starts at 1, which is also the default. */
  page?: number
}

export interface TmdbPage {
  items: TmdbItem[]
  /** 0 if the page could not be loaded. */
  totalPages: number
}

export type TitleItem = Pick<StreamItem, 'id' | 'type' | 'name' | 'url' | 'additionalInfoJson'>

export interface TmdbMatch {
  tmdbId: number
  /** Extra fields that identify the item as this title from now on. */
  extras: Record<string, string>
}

/** The user left for a streaming service, or for the page that lists them. */
export interface AttributionClick {
  kind: TitleKind
  /** The place on the screen, as in "tv_donde_ver_provider". */
  source: string
  url: string
  title: string
  tmdbId: number
  provider?: string
  offers?: OfferKind[]
}

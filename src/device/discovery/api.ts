import type { SeriesInfo, StreamItem, TitleKind } from '../../core/catalog'
import type { TmdbDetails } from '../../core/discovery/tmdbDetails'
import type { TmdbItem } from '../../core/discovery/tmdbItem'
import type { OfferKind, WatchProviders } from '../../core/discovery/watchProviders'

/**
 * What is known of films and series beyond the user's lists. Only the search and the
 * offers fail: what else can't be had is empty or null.
 * The answers are kept in the device, so ask again rather than keep them in the page.
 */
export interface DiscoveryApi {
  /** Without a key the metadata service is never asked, and all it would answer is empty. */
  hasMetadataKey(): Promise<boolean>

  fetchTmdbList(name: TmdbListName): Promise<TmdbItem[]>
  /** The most popular titles of a genre; `genres` has the ids, one for films and one for series. */
  discoverByGenrePage(kind: TitleKind, genreId: number, options?: GenrePageOptions): Promise<TmdbPage>
  /** Up to 24 popular titles that a streaming service has in a country: the same all day long, others tomorrow. */
  loadPlatformNewsDaily(watchProviderId: number, region: string): Promise<TmdbItem[]>
  /** Films and series whose title fits, films first. Fails when the service doesn't answer. */
  searchTmdbTitles(text: string): Promise<TmdbItem[]>
  /** Logo addresses of streaming services by their ids. */
  fetchProviderLogos(): Promise<Record<number, string>>

  fetchTmdbDetails(kind: TitleKind, tmdbId: number): Promise<TmdbDetails | null>
  /** The synopsis of a film, in English when there is none in the device's language. */
  movieOverviewForTmdbId(tmdbId: number): Promise<string | null>
  /** The key of a YouTube video. */
  fetchTrailerKey(kind: TitleKind, tmdbId: number): Promise<string | null>
  fetchSimilarTitles(kind: TitleKind, tmdbId: number): Promise<TmdbItem[]>
  /**
   * Streaming services that have the title. Without a region, or with one that has none, those of the
   * device's country. Fails when the service doesn't answer.
   */
  fetchWatchProviders(kind: TitleKind, tmdbId: number, region?: string): Promise<WatchProviders>

  /** The metadata service's id of a film or series of the user's lists. Screens ask through `findTmdbId` of the page. */
  findTmdbMatch(item: TitleItem): Promise<TmdbMatch | null>

  /** Seasons and episodes, by the stream address of the series. Screens ask through `SeriesInfoCache`. */
  fetchXtreamSeriesInfo(address: string): Promise<SeriesInfo | null>

  /** Clicks that lead to a streaming service are counted on this device. */
  countProviderClick(watchProviderId: number, name: string): Promise<void>
  recordAttributionEvent(click: AttributionClick): Promise<void>
}

/** Of the week or the day, everywhere; the others as they are in the device's country. */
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
  /** The device's country unless said otherwise. */
  region?: string
  /** From 1, which is also what is meant without one. */
  page?: number
}

export interface TmdbPage {
  items: TmdbItem[]
  /** 0 when the page could not be had. */
  totalPages: number
}

export type TitleItem = Pick<StreamItem, 'id' | 'type' | 'name' | 'url' | 'additionalInfoJson'>

export interface TmdbMatch {
  tmdbId: number
  /** Extra texts by which the item is known to be this title from now on. */
  extras: Record<string, string>
}

/** Somebody left for a streaming service, or for the page that lists them. */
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

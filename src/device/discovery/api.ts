import type { SeriesInfo, StreamItem, TitleKind } from '../../core/catalog'
import type { TmdbDetails } from '../../core/discovery/tmdbDetails'
import type { TmdbItem } from '../../core/discovery/tmdbItem'
import type { OfferKind, WatchProviders } from '../../core/discovery/watchProviders'

/**
 * Information on films and series beyond the user's lists. Only `searchTmdbTitles` and `fetchWatchProviders` fail if
 * the metadata service doesn't respond or reports an error; anything else that can't be loaded is empty or null. The
 * device caches the service's responses, so request them again instead of caching them in the page.
 */
export interface DiscoveryApi {
  /** False if there is no key for the metadata service: it is then never contacted, and everything from it is empty. */
  hasMetadataKey(): Promise<boolean>

  fetchTmdbList(name: TmdbListName): Promise<TmdbItem[]>
  /** One page of the most popular titles in a genre. The ids are in `genres`, separate for films and series. */
  discoverByGenrePage(kind: TitleKind, genreId: number, options?: GenrePageOptions): Promise<TmdbPage>
  /** Up to 24 popular titles on a streaming service in a country: the same ones all day, others tomorrow. */
  loadPlatformNewsDaily(watchProviderId: number, region: string): Promise<TmdbItem[]>
  /**
   * Films and series with a matching title, films first. Fails if the service doesn't respond or refuses both searches.
   */
  searchTmdbTitles(text: string): Promise<TmdbItem[]>
  /** Logo addresses of streaming services by id. */
  fetchProviderLogos(): Promise<Record<number, string>>

  fetchTmdbDetails(kind: TitleKind, tmdbId: number): Promise<TmdbDetails | null>
  /** A film's synopsis, in English if there is none in the device's language. */
  movieOverviewForTmdbId(tmdbId: number): Promise<string | null>
  /** The YouTube key of a trailer, or of another video if there is no trailer. */
  fetchTrailerKey(kind: TitleKind, tmdbId: number): Promise<string | null>
  fetchSimilarTitles(kind: TitleKind, tmdbId: number): Promise<TmdbItem[]>
  /**
   * Streaming services that have the title in the region. Without a region, or if there are none in it, returns those
   * in the device's country. Fails if the metadata service doesn't respond or reports an error.
   */
  fetchWatchProviders(kind: TitleKind, tmdbId: number, region?: string): Promise<WatchProviders>

  /**
   * The metadata service's id for a film or series in the user's lists. Screens go through the page's `findTmdbId`,
   * which also stores the id on the item.
   */
  findTmdbMatch(item: TitleItem): Promise<TmdbMatch | null>

  /**
   * Seasons and episodes, by the series' stream address. Screens usually go through the page's `SeriesInfoCache`,
   * because the device doesn't cache them.
   */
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
  /**
   * Extra fields for the caller's copy of the item, so that the match needn't be looked up again. The device has
   * already stored them with the item.
   */
  extras: Record<string, string>
}

/** A click on a link to a streaming service, or to the page that lists all services with the title. */
export interface AttributionClick {
  kind: TitleKind
  /** Where on the screen the link is, such as "tv_donde_ver_provider". */
  source: string
  url: string
  title: string
  tmdbId: number
  provider?: string
  offers?: OfferKind[]
}

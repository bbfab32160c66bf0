/*
 * Takes calls that reach a window's RPC stub, checks or converts their arguments and hands them to
 * helpers that do the work. TypeScript types aren't enforced on values that arrive over RPC, so
 * ids, kinds and texts are settled here before a helper builds a request, a cache key or a stored
 * record from them. The constructor builds the helpers once, around one client and one answer
 * cache. An owner that shuts down has to await `stop`, because matches may still be waiting to be
 * written.
 */
import { RpcTarget } from 'capnweb'
import type { StreamExtras, TitleKind } from '../../core/catalog'
import { type Clock, systemClock } from '../../core/clock'
import { log } from '../../core/log'
import type { Seasons } from '../../core/player/episodes'
import type { Preferences } from '../../core/preferences'
import type { AttributionClick, DiscoveryApi, GenrePageOptions, TitleItem, TmdbListName } from './api'
import { fetchXtreamSeriesInfo } from './fetchXtreamSeriesInfo'
import { KeptAnswers } from './KeptAnswers'
import { PlatformNews } from './PlatformNews'
import { ProviderClicks } from './ProviderClicks'
import { TitleMatches } from './TitleMatches'
import { type MetadataSettings, TmdbClient } from './TmdbClient'
import { TmdbLists } from './TmdbLists'
import { TmdbSearch } from './TmdbSearch'
import { TmdbTitles } from './TmdbTitles'

export interface DiscoveryOptions {
  settings: MetadataSettings
  /** As in "es-ES". */
  deviceLocale: string
  /**
   * Holds the day's platform titles and the click records; matches go to `folder` instead.
   */
  preferences: Preferences
  /** For data that survives restarts. */
  folder: string
  /**
   * A rejection is caught and noted by `TitleMatches`, so the match is still returned to the
   * caller.
   */
  mergeStreamExtras: (id: number, extras: StreamExtras) => Promise<void>
  /**
   * If a series' server has changed its episode ids, replaces the old ones in the watch history and in the downloads.
   * Called before the episodes are shown.
   */
  followEpisodes: (series: string, seasons: Seasons) => Promise<unknown>
  clock?: Clock
}

/** Checks requests from windows and passes them on. All windows share the cached answers. */
export class DiscoveryService extends RpcTarget implements DiscoveryApi {
  readonly #client: TmdbClient
  readonly #lists: TmdbLists
  readonly #titles: TmdbTitles
  readonly #news: PlatformNews
  readonly #matches: TitleMatches
  readonly #clicks: ProviderClicks

  readonly #followEpisodes: DiscoveryOptions['followEpisodes']

  constructor(options: DiscoveryOptions) {
    super()
    // `storage` collects whatever isn't named here, now `folder` and `mergeStreamExtras`, and goes
    // to `TitleMatches` as it is. An option added later ends up there too unless it is named in
    // this line.
    const { settings, deviceLocale, preferences, followEpisodes, clock = systemClock, ...storage } = options
    this.#followEpisodes = followEpisodes
    // One cache serves several helpers, so their keys share one namespace and need distinct
    // beginnings, such as the "news " of `PlatformNews`.
    const kept = new KeptAnswers(clock)
    this.#client = new TmdbClient(settings, deviceLocale)
    this.#lists = new TmdbLists(this.#client, kept)
    this.#titles = new TmdbTitles(this.#client, this.#lists, kept)
    this.#news = new PlatformNews(this.#client, this.#lists, kept, { preferences, clock })
    this.#matches = new TitleMatches({ ...storage, search: new TmdbSearch(this.#client, kept), clock })
    this.#clicks = new ProviderClicks(preferences, clock)
  }

  async hasMetadataKey() {
    // Tells only that a key is set: it stays true after the service has refused that key.
    return this.#client.hasKey
  }

  async fetchTmdbList(name: TmdbListName) {
    return this.#lists.fetchTmdbList(name)
  }

  async discoverByGenrePage(kind: TitleKind, genreId: number, { region, page }: GenrePageOptions = {}) {
    return this.#lists.discoverByGenrePage(kindOf(kind), idOf(genreId), {
      region: textOrNone(region),
      page: page === undefined ? page : idOf(page),
    })
  }

  async loadPlatformNewsDaily(watchProviderId: number, region: string) {
    return this.#news.loadPlatformNewsDaily(idOf(watchProviderId), String(region))
  }

  async searchTmdbTitles(text: string) {
    return this.#lists.searchTmdbTitles(String(text))
  }

  async fetchProviderLogos() {
    return this.#lists.fetchProviderLogos()
  }

  async fetchTmdbDetails(kind: TitleKind, tmdbId: number) {
    return this.#titles.fetchTmdbDetails(kindOf(kind), idOf(tmdbId))
  }

  async movieOverviewForTmdbId(tmdbId: number) {
    return this.#titles.movieOverviewForTmdbId(idOf(tmdbId))
  }

  async fetchTrailerKey(kind: TitleKind, tmdbId: number) {
    return this.#titles.fetchTrailerKey(kindOf(kind), idOf(tmdbId))
  }

  async fetchSimilarTitles(kind: TitleKind, tmdbId: number) {
    return this.#titles.fetchSimilarTitles(kindOf(kind), idOf(tmdbId))
  }

  async fetchWatchProviders(kind: TitleKind, tmdbId: number, region?: string) {
    return this.#titles.fetchWatchProviders(kindOf(kind), idOf(tmdbId), textOrNone(region))
  }

  async findTmdbMatch({ id, type, name, url, additionalInfoJson }: TitleItem) {
    // Without a key even matches stored earlier aren't looked up.
    if (!this.#client.hasKey) return null
    // Copies just these five fields. An id that isn't a number becomes NaN, for which
    // `TitleMatches` skips writing to the row. Null has to stay null, since `String(null)` would
    // give the text "null".
    return this.#matches.findTmdbMatch({
      id: Number(id),
      type,
      name: String(name),
      url: String(url),
      additionalInfoJson: additionalInfoJson === null ? null : String(additionalInfoJson),
    })
  }

  async fetchXtreamSeriesInfo(address: string) {
    const series = String(address)
    const info = await fetchXtreamSeriesInfo(series)
    // Awaited before returning, so that the window doesn't get the new episode ids while the
    // history still has the old ones. If the replacement fails, that is logged and the episodes
    // are returned anyway.
    if (info) await this.#followEpisodes(series, info.seasons).catch(error => log.warn('[Discovery]', error))
    return info
  }

  async countProviderClick(watchProviderId: number, name: string) {
    // An invalid id rejects, but a failure to read or store the count doesn't: `ProviderClicks`
    // swallows it.
    await this.#clicks.countProviderClick(idOf(watchProviderId), String(name))
  }

  async recordAttributionEvent(click: AttributionClick) {
    await this.#clicks.recordAttributionEvent(click)
  }

  /** Resolves when everything is on disk: wait for this before the process ends. */
  stop(): Promise<void> {
    return this.#matches.flush()
  }
}

/**
 * Never throws: anything other than "series", even "tv", counts as a film.
 */
const kindOf = (kind: TitleKind): TitleKind => (kind === 'series' ? 'series' : 'movie')
/**
 * Undefined is passed through, because `String(undefined)` would become the region "undefined".
 */
const textOrNone = (text?: string) => (text === undefined ? undefined : String(text))

/** Checks an id, because it becomes part of a request's address. */
function idOf(id: number): number {
  // Doesn't convert: 0 and 8 pass, while "8", -1, 2.5 and NaN throw. The callers are async
  // methods, so their caller sees a rejected promise.
  if (Number.isSafeInteger(id) && id >= 0) return id
  throw new TypeError(`Invalid id: ${id}`)
}

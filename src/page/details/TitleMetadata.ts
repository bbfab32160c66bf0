import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { additionalInfo, type StreamItem, streamItemKey, type TitleKind } from '../../core/catalog'
import { type Clock, sleep, systemClock } from '../../core/clock'
import type { TmdbDetails } from '../../core/discovery/tmdbDetails'
import type { TmdbItem } from '../../core/discovery/tmdbItem'
import { Latest } from '../../core/latest'
import { log } from '../../core/log'
import { overviewFromExtras } from '../../core/titles/extras'
import { ratingText } from '../../core/titles/ratingText'
import { shownYear } from '../../core/titles/shownTitle'
import type { DiscoveryApi } from '../../device/api'
import { findTmdbId } from './findTmdbId'

/** An item from the user's lists, or a title from the metadata service that the user may not have. */
export type DescribedTitle = { item: StreamItem; tmdbId?: number } | { kind: TitleKind; tmdbId: number }

export interface MetadataOptions {
  /**
   * Also loads related titles. If the service has none, `orSameGenre` loads popular titles of the same genre, and
   * `orTrending` the week's trending ones.
   */
  related?: 'similar' | 'orSameGenre' | 'orTrending'
  /** Delay before anything is requested, for places that the focus often just passes through. */
  restMs?: number
}

/**
 * Applies a change and returns true. If another title is shown by now or the screen has closed, does nothing and
 * returns false.
 */
type Apply = (change: () => void) => boolean

type Discovery = Pick<
  DiscoveryApi,
  | 'findTmdbMatch'
  | 'fetchTmdbDetails'
  | 'movieOverviewForTmdbId'
  | 'fetchTrailerKey'
  | 'fetchSimilarTitles'
  | 'discoverByGenrePage'
  | 'fetchTmdbList'
>

/**
 * Information on one title, for every page and panel that describes one. It fills in as responses arrive: the trailer
 * and the details (descriptions, pictures, rating and so on) are requested first, then related titles. If the metadata
 * service has nothing, the provider's own description is used.
 */
export class TitleMetadata {
  /** True while descriptions and pictures are loading. */
  isLoading = false
  isLoadingRelated = false
  tmdbId: number | undefined = undefined
  /** Undefined until loaded, and for titles that the service doesn't know. */
  details: TmdbDetails | undefined = undefined
  /** The key of a YouTube video; null if there is none, undefined until known. */
  trailerKey: string | null | undefined = undefined
  related: readonly TmdbItem[] = []
  private englishOverview: string | undefined = undefined
  private title: DescribedTitle | undefined = undefined
  readonly #discovery: Discovery
  readonly #clock: Clock
  readonly #loads = new Latest()

  constructor(discovery: Discovery, clock = systemClock) {
    this.#discovery = discovery
    this.#clock = clock
    makeAutoObservable<this, 'title'>(this, {
      details: observableRef,
      related: observableRef,
      title: observableRef,
    })
  }

  get overview(): string | undefined {
    return this.details?.overview || this.englishOverview || overviewFromExtras(this.extras) || undefined
  }

  get year(): string | undefined {
    const own = () => this.firstExtra('year', 'release_date', 'releaseDate', 'first_air_date')
    return this.details?.year || own()?.match(/^(19|20)\d\d/)?.[0] || this.yearInName
  }

  /** "7.3", or "7" when it is a whole number. */
  get rating(): string | undefined {
    const own = ['rating', 'vote_average', 'xtream_rating'].map(key => ratingText(this.extras?.[key]))
    const outOfFive = Number(this.extras?.rating_5based)
    return ratingText(this.details?.voteAverage) ?? own.find(Boolean) ?? ratingText(outOfFive * 2)
  }

  /** The metadata service's poster. Screens may fall back on the item's own logo, which can have any shape. */
  get posterUrl(): string | undefined {
    return this.details?.posterUrl || undefined
  }

  get backdropUrl(): string | undefined {
    return this.details?.backdropUrl || undefined
  }

  get seasonCount(): number | undefined {
    const own = () => this.countInExtras('number_of_seasons', 'season_count', 'seasons', 'total_seasons')
    return this.details?.seasonCount ?? own()
  }

  get episodeCount(): number | undefined {
    const own = () => this.countInExtras('number_of_episodes', 'episode_count', 'episodes', 'total_episodes')
    return this.details?.episodeCount ?? own()
  }

  /**
   * Loads information on this title, which replaces the previous one. Does nothing if it is already the current title.
   */
  async show(title: DescribedTitle | undefined, { related, restMs }: MetadataOptions = {}): Promise<void> {
    if (titleKey(title) === titleKey(this.title)) return
    const isWanted = this.#loads.begin()
    this.forget()
    this.title = title
    if (!title) return
    this.isLoading = true
    this.isLoadingRelated = related !== undefined
    const apply: Apply = change => {
      if (isWanted()) runInAction(change)
      return isWanted()
    }
    try {
      if (restMs) await sleep(this.#clock, restMs)
      if (isWanted()) await this.load(title, related, apply)
    } catch (error) {
      if (isWanted()) log.warn('[TitleMetadata]', error)
    } finally {
      apply(() => {
        this.isLoading = false
        this.isLoadingRelated = false
        this.trailerKey ??= null
      })
    }
  }

  /** Call when the screen closes: pending responses are dropped. */
  close() {
    this.#loads.end()
    this.title = undefined
  }

  private async load(title: DescribedTitle, related: MetadataOptions['related'], apply: Apply) {
    const discovery = this.#discovery
    const kind = kindOf(title)
    const tmdbId = title.tmdbId ?? ('item' in title ? await findTmdbId(discovery, title.item) : undefined)
    if (!tmdbId || !apply(() => (this.tmdbId = tmdbId))) return
    await Promise.all([
      discovery.fetchTrailerKey(kind, tmdbId).then(key => {
        apply(() => (this.trailerKey = key?.trim() || null))
      }),
      this.loadTexts(kind, tmdbId, apply).then(async isWanted => {
        if (!isWanted || !related) return
        const titles = await this.relatedTitles(kind, tmdbId, related)
        apply(() => (this.related = titles))
      }),
    ])
  }

  private async loadTexts(kind: TitleKind, tmdbId: number, apply: Apply): Promise<boolean> {
    const details = await this.#discovery.fetchTmdbDetails(kind, tmdbId)
    if (!apply(() => (this.details = details ?? undefined))) return false
    if (kind === 'movie' && details && !details.overview) {
      const overview = await this.#discovery.movieOverviewForTmdbId(tmdbId)
      apply(() => (this.englishOverview = overview ?? undefined))
    }
    return apply(() => (this.isLoading = false))
  }

  private async relatedTitles(kind: TitleKind, tmdbId: number, related: MetadataOptions['related']) {
    const similar = await this.#discovery.fetchSimilarTitles(kind, tmdbId)
    if (similar.length > 0 || related === 'similar') return similar
    const others = related === 'orTrending' ? await this.trending(kind) : await this.ofSameGenre(kind)
    return others.filter(({ id }) => id !== String(tmdbId))
  }

  private async trending(kind: TitleKind) {
    const titles = await this.#discovery.fetchTmdbList(
      kind === 'movie' ? 'trendingMoviesWeek' : 'trendingSeriesWeek',
    )
    return titles.slice(0, 14)
  }

  private async ofSameGenre(kind: TitleKind) {
    const genreId = this.details?.genres[0]?.id
    return genreId ? (await this.#discovery.discoverByGenrePage(kind, genreId)).items : []
  }

  private forget() {
    this.isLoading = false
    this.isLoadingRelated = false
    this.tmdbId = undefined
    this.details = undefined
    this.trailerKey = undefined
    this.englishOverview = undefined
    this.related = []
  }

  private get yearInName(): string | undefined {
    return this.title && 'item' in this.title ? shownYear(this.title.item)?.toString() : undefined
  }

  private get extras() {
    return this.title && 'item' in this.title ? additionalInfo(this.title.item) : null
  }

  private firstExtra(...keys: string[]): string | undefined {
    return keys.map(key => this.extras?.[key]?.trim()).find(Boolean)
  }

  private countInExtras(...keys: string[]): number | undefined {
    return keys
      .map(key => this.extras?.[key]?.trim() ?? '')
      .map(text => (/^\+?\d+$/.test(text) ? Number(text) : 0))
      .find(count => count > 0)
  }
}

const kindOf = (title: DescribedTitle): TitleKind => {
  if ('kind' in title) return title.kind
  return title.item.type === 'series' ? 'series' : 'movie'
}

function titleKey(title: DescribedTitle | undefined): string | undefined {
  if (!title) return undefined
  return 'item' in title ? streamItemKey(title.item) : `${title.kind}:${title.tmdbId}`
}

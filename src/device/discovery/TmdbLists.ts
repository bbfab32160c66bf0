import type { TitleKind } from '../../core/catalog'
import { mediaTypeOf, type TmdbItem, tmdbItemOf } from '../../core/discovery/tmdbItem'
import { isJsonObject, type JsonObject } from '../../core/json'
import { readName } from '../../core/titles/readName'
import { possibleTitles } from '../../core/titles/sameTitle'
import type { GenrePageOptions, TmdbListName, TmdbPage } from './api'
import type { KeptAnswers } from './KeptAnswers'
import { answerOr, note, type TmdbClient, Unanswered } from './TmdbClient'

interface ListRequest {
  kind: TitleKind
  path: string
  /** True for lists that differ from country to country. */
  withRegion?: boolean
}

const lists: Record<TmdbListName, ListRequest> = {
  trendingMoviesWeek: { kind: 'movie', path: '/trending/movie/week' },
  trendingSeriesWeek: { kind: 'series', path: '/trending/tv/week' },
  trendingMoviesDay: { kind: 'movie', path: '/trending/movie/day' },
  trendingSeriesDay: { kind: 'series', path: '/trending/tv/day' },
  topRatedMovies: { kind: 'movie', path: '/movie/top_rated', withRegion: true },
  topRatedSeries: { kind: 'series', path: '/tv/top_rated', withRegion: true },
  upcomingMovies: { kind: 'movie', path: '/movie/upcoming', withRegion: true },
  airingTodaySeries: { kind: 'series', path: '/tv/airing_today', withRegion: true },
}

/**
 * Lists of titles from the metadata service. They are cached, even if empty; after a failure, the next call sends a new
 * request.
 */
export class TmdbLists {
  readonly #client: TmdbClient
  readonly #kept: KeptAnswers

  constructor(client: TmdbClient, kept: KeptAnswers) {
    this.#client = client
    this.#kept = kept
  }

  fetchTmdbList(name: TmdbListName): Promise<TmdbItem[]> {
    return answerOr([], 'Error en TmdbService', async () => {
      const { kind, path, withRegion } = lists[name]
      return this.#kept.get(`list ${name}`, () => this.items(kind, path, { withRegion }))
    })
  }

  discoverByGenrePage(
    kind: TitleKind,
    genreId: number,
    { region, page = 1 }: GenrePageOptions = {},
  ): Promise<TmdbPage> {
    const country = region || this.#client.region
    const filter = {
      with_genres: String(genreId),
      ...(kind === 'movie' ? { region: country } : { watch_region: country }),
      sort_by: 'popularity.desc',
      'vote_count.gte': kind === 'movie' ? '100' : '50',
    }
    return answerOr({ items: [], totalPages: 0 }, 'Error en TmdbService (discover)', () =>
      this.#kept.get(`page ${kind} ${page} ${JSON.stringify(filter)}`, () =>
        this.discover(kind, page, filter),
      ),
    )
  }

  /** Popular titles that match the filter. Fails if the service doesn't respond or reports an error. */
  async discover(kind: TitleKind, page: number, filter: Record<string, string>): Promise<TmdbPage> {
    const answer = await this.#client.get(`/discover/${mediaTypeOf(kind)}`, {
      language: this.#client.language,
      page: String(page),
      ...filter,
    })
    return { items: this.#itemsIn(kind, answer), totalPages: Math.trunc(Number(answer.total_pages ?? 1)) }
  }

  /**
   * The titles on the first page of the list at this path. Fails if the service doesn't respond or reports an error.
   */
  async items(kind: TitleKind, path: string, { withRegion = false } = {}): Promise<TmdbItem[]> {
    const { language, region } = this.#client
    const answer = await this.#client.get(path, { language, page: '1', ...(withRegion && { region }) })
    return this.#itemsIn(kind, answer)
  }

  /**
   * Films and series with a matching title, films first. Fails if the service doesn't respond or refuses both searches.
   */
  async searchTmdbTitles(text: string): Promise<TmdbItem[]> {
    if (!text.trim() || !this.#client.hasKey) return []
    // Searches with the year in the title first: "Verano 1993" is a film, while "Dune 2021" only means "Dune".
    for (const title of possibleTitles(readName(text)).reverse()) {
      const found = await this.#titlesCalled(title)
      if (found.length) return found
    }
    return []
  }

  async #titlesCalled(query: string): Promise<TmdbItem[]> {
    const { language } = this.#client
    const refusals: Unanswered[] = []
    const found = (kind: TitleKind, path: string) =>
      this.#kept
        .get(`titles ${path} ${query}`, async () => {
          const answer = await this.#client.get(path, { language, query, page: '1' })
          return Array.isArray(answer.results) ? this.#itemsIn(kind, answer) : []
        })
        .catch(error => {
          // If one kind is refused, the other is still returned.
          if (!(error instanceof Unanswered) || refusals.push(error) === 2) throw error
          return []
        })
    const both = await Promise.all([found('movie', '/search/movie'), found('series', '/search/tv')])
    return both.flat()
  }

  async fetchProviderLogos(): Promise<Record<number, string>> {
    try {
      return await this.#kept.get(
        'logos',
        () => this.#logos(),
        () => Number.POSITIVE_INFINITY,
      )
    } catch (error) {
      const isRefusal = error instanceof Unanswered
      if (!isRefusal || error.status) {
        note(`fetchProviderLogos${isRefusal ? `: ${error.message}` : ` error: ${error}`}`, 'TmdbService')
      }
      return {}
    }
  }

  async #logos() {
    const { language, region, imageUrl } = this.#client
    const { results } = await this.#client.get('/watch/providers/movie', { language, watch_region: region })
    const logos: Record<number, string> = {}
    if (!Array.isArray(results)) return logos
    for (const { provider_id, logo_path } of results.filter(isJsonObject)) {
      const logo = imageUrl('w300', logo_path)
      if (provider_id != null && logo) logos[Math.trunc(Number(provider_id))] = logo
    }
    return logos
  }

  #itemsIn(kind: TitleKind, { results }: JsonObject): TmdbItem[] {
    if (!Array.isArray(results)) throw new TypeError('The response has no list of titles')
    return results.map(record => tmdbItemOf(kind, record, this.#client.imageUrl))
  }
}

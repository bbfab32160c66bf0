import type { TitleKind } from '../../core/catalog'
import { type TmdbDetails, tmdbDetailsOf } from '../../core/discovery/tmdbDetails'
import { mediaTypeOf, type TmdbItem } from '../../core/discovery/tmdbItem'
import { readWatchProviders, type WatchProviders } from '../../core/discovery/watchProviders'
import { fieldText, isJsonObject } from '../../core/json'
import { halfAnHour, type KeptAnswers } from './KeptAnswers'
import { answerOr, type TmdbClient, Unanswered } from './TmdbClient'
import type { TmdbLists } from './TmdbLists'

const trailerMissMs = 10 * 60_000

const pathOf = (kind: TitleKind, tmdbId: number) => `/${mediaTypeOf(kind)}/${tmdbId}`

/** What the metadata service knows about individual titles. */
export class TmdbTitles {
  readonly #client: TmdbClient
  readonly #lists: TmdbLists
  readonly #kept: KeptAnswers

  constructor(client: TmdbClient, lists: TmdbLists, kept: KeptAnswers) {
    this.#client = client
    this.#lists = lists
    this.#kept = kept
  }

  fetchTmdbDetails(kind: TitleKind, tmdbId: number): Promise<TmdbDetails | null> {
    const path = pathOf(kind, tmdbId)
    const { language, imageUrl } = this.#client
    return answerOr(null, kind === 'movie' ? 'Error detalles TMDB' : 'Error detalles TV TMDB', () =>
      this.#kept.get(`details ${path}`, async () =>
        tmdbDetailsOf(kind, await this.#client.get(path, { language }), imageUrl),
      ),
    )
  }

  async movieOverviewForTmdbId(tmdbId: number): Promise<string | null> {
    const details = await this.fetchTmdbDetails('movie', tmdbId)
    if (details?.overview) return details.overview
    const path = pathOf('movie', tmdbId)
    return answerOr(null, 'movieOverviewForTmdbId fallback en-US', () =>
      this.#kept.get(`english ${path}`, async () => {
        const { overview } = await this.#client.get(path, { language: 'en-US' })
        return fieldText(overview) || null
      }),
    )
  }

  /**
   * The YouTube key of a trailer, or else of another video; null if there is none or the request fails. Null is cached
   * for ten minutes, because a trailer isn't worth another request.
   */
  fetchTrailerKey(kind: TitleKind, tmdbId: number): Promise<string | null> {
    const path = pathOf(kind, tmdbId)
    const ask = () =>
      answerOr(null, kind === 'movie' ? 'Error vídeos TMDB' : 'Error vídeos TV TMDB', async () => {
        const { results } = await this.#client.get(`${path}/videos`)
        return trailerKeyIn(results)
      })
    return this.#kept.get(`trailer ${path}`, ask, key => (key ? Number.POSITIVE_INFINITY : trailerMissMs))
  }

  /** Empty if the request fails, which is cached like a response. */
  fetchSimilarTitles(kind: TitleKind, tmdbId: number): Promise<TmdbItem[]> {
    const path = `${pathOf(kind, tmdbId)}/recommendations`
    const ask = () => answerOr([], 'Error en TmdbService', () => this.#lists.items(kind, path))
    return this.#kept.get(path, ask, () => halfAnHour)
  }

  /**
   * Streaming services that have the title, in this region or else in the device's country. Fails if the metadata
   * service doesn't respond or reports an error, except for an unknown title.
   */
  async fetchWatchProviders(kind: TitleKind, tmdbId: number, region?: string): Promise<WatchProviders> {
    const { region: ownRegion, imageUrl, hasKey } = this.#client
    if (!hasKey) return { providers: [] }
    const path = `${pathOf(kind, tmdbId)}/watch/providers`
    const regions = [region?.trim().toUpperCase() || ownRegion, ownRegion]
    // Caches only the offers in one region: the service's response covers all countries, which is too much.
    return this.#kept.get(`${path} ${regions[0]}`, async () => {
      const answer = await this.#client.get(path).catch(error => {
        if (error instanceof Unanswered && error.status === 404) return {}
        throw error
      })
      return readWatchProviders(answer, regions, imageUrl) ?? { providers: [] }
    })
  }
}

/** The YouTube key of a trailer, or else of any other video on YouTube. */
function trailerKeyIn(results: unknown): string | null {
  if (results == null) return null
  if (!Array.isArray(results)) throw new TypeError('The videos are not a list')
  const videos = results.filter(isJsonObject).filter(({ site, key }) => site === 'YouTube' && key != null)
  const video = videos.find(({ type }) => type === 'Trailer') ?? videos[0]
  return fieldText(video?.key) || null
}

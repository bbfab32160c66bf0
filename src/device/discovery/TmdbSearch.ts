import type { TitleKind } from '../../core/catalog'
import { fieldText, isJsonObject, type JsonObject } from '../../core/json'
import { scoreTmdbCandidate, type TmdbSearchResult } from '../../core/titles/tmdbMatch'
import { type TmdbTitle, tmdbWordSimilarity, yearInTitle } from '../../core/titles/tmdbQuery'
import type { KeptAnswers } from './KeptAnswers'
import { answerOr, type TmdbClient, Unanswered } from './TmdbClient'

const words = {
  movie: { path: '/search/movie', year: 'year', names: ['title', 'original_title'], date: 'release_date' },
  series: {
    path: '/search/tv',
    year: 'first_air_date_year',
    names: ['name', 'original_name'],
    date: 'first_air_date',
  },
}

interface Found extends TmdbSearchResult {
  id: number
}

/** Finds the title that somebody means, in wider and wider searches. */
export class TmdbSearch {
  readonly #client: TmdbClient
  readonly #kept: KeptAnswers

  constructor(client: TmdbClient, kept: KeptAnswers) {
    this.#client = client
    this.#kept = kept
  }

  /** The id of what fits best, if it fits well. */
  findId(
    kind: TitleKind,
    { title, year = yearInTitle(title), isWhole }: TmdbTitle,
  ): Promise<number | undefined> {
    const failure = `Error buscando ${kind === 'movie' ? 'película' : 'serie'} TMDB`
    return answerOr(undefined, failure, async () => {
      const titleWords = title.split(/\s+/).filter(Boolean)
      const found = new Map<number, Found>()
      const search = async (query: TmdbTitle, language?: string) => {
        for (const result of await this.#search(kind, query, language)) {
          if (!isWhole || isSameTitle(result, title)) found.set(result.id, found.get(result.id) ?? result)
        }
      }
      await search({ title, year })
      if (found.size < 3 && year) await search({ title })
      if (!found.size && !isWhole) {
        if (titleWords.length > 2) await search({ title: titleWords.slice(0, 3).join(' ') })
        if (!found.size) await search({ title, year }, 'en-US').catch(() => {})
      }

      let best: { id: number; score: number } | undefined
      for (const result of found.values()) {
        const score = scoreTmdbCandidate(result, { title, year })
        if (!best || score > best.score) best = { id: result.id, score }
      }
      return best && best.score >= (titleWords.length > 2 ? 45 : 70) ? best.id : undefined
    })
  }

  async #search(kind: TitleKind, { title, year }: TmdbTitle, language = this.#client.language) {
    const { path, year: yearParameter } = words[kind]
    const parameters = { query: title, language, ...(year && { [yearParameter]: String(year) }) }
    const timeoutMs = language === this.#client.language ? 12_000 : 10_000
    try {
      return await this.#kept.get(`${path} ${JSON.stringify(parameters)}`, async () => {
        const { results = [] } = await this.#client.get(path, parameters, timeoutMs)
        if (!Array.isArray(results)) throw new TypeError('The results are not a list')
        return results.filter(isJsonObject).flatMap(record => foundIn(kind, record))
      })
    } catch (error) {
      // The next search may be answered.
      if (error instanceof Unanswered && error.status) return []
      throw error
    }
  }
}

const isSameTitle = ({ names }: Found, title: string) =>
  names.some(name => tmdbWordSimilarity(name, title) >= 0.75)

function foundIn(kind: TitleKind, record: JsonObject): Found[] {
  const { names, date } = words[kind]
  const { id, popularity, vote_count } = record
  if (typeof id !== 'number') return []
  return [
    {
      id: Math.trunc(id),
      names: names.map(name => fieldText(record[name])),
      year: Number(/^\d{4}/.exec(fieldText(record[date]))?.[0]) || undefined,
      popularity: Number(popularity) || 0,
      votes: Number(vote_count) || 0,
    },
  ]
}

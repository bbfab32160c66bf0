/*
 * Turns a name that was read from a list into the metadata service's id. `findId` sends the
 * queries derived from the name one after another, collects the results by id, and stops as soon
 * as `bestTmdbResult` accepts one of them. `#search` sends each query through the cache, and
 * `foundIn` brings records of films and series into the same form.
 */
import type { TitleKind } from '../../core/catalog'
import { fieldText, isJsonObject, type JsonObject } from '../../core/json'
import type { NameReading } from '../../core/titles/readName'
import { bestTmdbResult, type TmdbSearchResult } from '../../core/titles/tmdbMatch'
import { type TmdbQuery, tmdbQueries } from '../../core/titles/tmdbQuery'
import type { KeptAnswers } from './KeptAnswers'
import { answerOr, type TmdbClient, Unanswered } from './TmdbClient'

/**
 * Here `year` is the name of a request parameter, while `names` and `date` are fields of a result.
 */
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

/** Finds the title that a name refers to, widening the search step by step. */
export class TmdbSearch {
  readonly #client: TmdbClient
  readonly #kept: KeptAnswers

  constructor(client: TmdbClient, kept: KeptAnswers) {
    this.#client = client
    this.#kept = kept
  }

  findId(kind: TitleKind, name: NameReading): Promise<number | undefined> {
    const failure = `Error buscando ${kind === 'movie' ? 'película' : 'serie'} TMDB`
    return answerOr(undefined, failure, async () => {
      // Lives through all queries, so a later query adds candidates instead of replacing the
      // earlier ones.
      const found = new Map<number, Found>()
      for (const query of tmdbQueries(name)) {
        for (const result of await this.#search(kind, query)) {
          // A title that is found again in another language gets an additional name.
          const names = found.get(result.id)?.names ?? []
          // Apart from the names, the fields of the latest result replace those of earlier ones.
          found.set(result.id, { ...result, names: [...names, ...result.names] })
        }
        // Chooses among everything found so far, since a name added by this query can make an
        // earlier result match.
        const best = bestTmdbResult(name, found.values())
        if (best) return best.id
      }
      return undefined
    })
  }

  async #search(kind: TitleKind, { title, year, language = this.#client.language }: TmdbQuery) {
    const { path, year: yearParameter } = words[kind]
    // Without a year, the parameter is left out altogether. The cache key contains these
    // parameters, so each language and year has its own entry.
    const parameters = { query: title, language, ...(year && { [yearParameter]: String(year) }) }
    const timeoutMs = language === this.#client.language ? 12_000 : 10_000
    try {
      return await this.#kept.get(`${path} ${JSON.stringify(parameters)}`, async () => {
        // A missing list counts as no results, but null doesn't get the default and throws below.
        const { results = [] } = await this.#client.get(path, parameters, timeoutMs)
        if (!Array.isArray(results)) throw new TypeError('The results are not a list')
        return results.filter(isJsonObject).flatMap(record => foundIn(kind, record))
      })
    } catch (error) {
      // The next query may succeed.
      if (error instanceof Unanswered && error.status) return []
      // Without a status, or with any other kind of error, the whole search ends instead of trying
      // the next query.
      throw error
    }
  }
}

/**
 * Returns a list of one or none, so that `flatMap` drops records without a numeric id. A date of
 * "1993-05-01" gives the year 1993; an empty date gives undefined.
 */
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

import { additionalInfo, type StreamItem, type TitleKind } from '../catalog'
import { type NameReading, readName } from './readName'
import { comparerWith, titleKey } from './sameTitle'
import type { TmdbQuery } from './tmdbQuery'
import { wordsOf } from './words'

type Item = Pick<StreamItem, 'name' | 'additionalInfoJson'>

/** One of the metadata service's search results. */
export interface TmdbSearchResult {
  /** In the language of the search and in the original one. */
  names: string[]
  year?: number
  popularity?: number
  votes?: number
}

/** The result that a name most likely means; among equally good ones, the most famous. */
export function bestTmdbResult<Result extends TmdbSearchResult>(
  name: NameReading,
  results: Iterable<Result>,
): Result | undefined {
  const fitting = Array.from(results, result => ({
    result,
    agreement: comparerWith(result)(name).agreement,
    score: scoreTmdbCandidate(result, name),
  })).filter(({ agreement }) => agreement)
  return fitting.sort((a, b) => b.agreement - a.agreement || b.score - a.score)[0]?.result
}

/** How well a search result fits, from -20 to 150. */
export function scoreTmdbCandidate(result: TmdbSearchResult, { title, year }: TmdbQuery): number {
  const similarity = Math.max(0, ...result.names.map(name => wordOverlap(title, name)))
  const bonus = (value = 0, unit: number) => Math.min(5, Math.max(0, value / unit))
  return (
    100 * similarity + yearScore(result.year, year) + bonus(result.popularity, 50) + bonus(result.votes, 1000)
  )
}

/** The words that two titles have in common, as a share of all their words. */
function wordOverlap(text: string, other: string): number {
  const [words, others] = [new Set(wordsOf(text)), new Set(wordsOf(other))]
  const common = [...words].filter(word => others.has(word)).length
  return common && common / (words.size + others.size - common)
}

function yearScore(year: number | undefined, wanted: number | undefined): number {
  if (!wanted) return 0
  if (!year) return -8
  return [40, 18, 8][Math.abs(year - wanted)] ?? -20
}

const matchKeys = {
  movie: { id: 'tmdb_movie_id', query: 'tmdb_movie_query_norm', time: 'tmdb_movie_cached_at' },
  series: { id: 'tmdb_tv_id', query: 'tmdb_tv_query_norm', time: 'tmdb_tv_cached_at' },
}
const matchFreshMs = 90 * 24 * 60 * 60_000

/**
 * Identifies a search: "dune@2021". Earlier versions of the app, which confused some titles, stored only the title's
 * words, so their results no longer match and are ignored.
 */
function matchQuery(name: string): string {
  const { title, year } = readName(name)
  return `${titleKey(title)}@${year ?? ''}`
}

/** The id found earlier for this item, unless that was more than 90 days ago or the item has been renamed since. */
export function cachedTmdbId(item: Item, kind: TitleKind, now = Date.now()): number | undefined {
  const keys = matchKeys[kind]
  const extras = additionalInfo(item) ?? {}
  const id = extras[keys.id]?.trim() ?? ''
  const foundAt = Date.parse(extras[keys.time] ?? '')
  const isFresh = now - foundAt <= matchFreshMs && matchQuery(item.name) === extras[keys.query]
  return isFresh && /^\d+$/.test(id) ? Number(id) : undefined
}

/** The extra fields that store a found id on its item; undefined if it already has them. */
export function tmdbMatchExtras(item: Item, kind: TitleKind, tmdbId: number, now = Date.now()) {
  const keys = matchKeys[kind]
  const known = additionalInfo(item) ?? {}
  const [id, query] = [String(tmdbId), matchQuery(item.name)]
  if (known[keys.id] === id && known[keys.query] === query && known[keys.time]?.trim()) return undefined
  return { [keys.id]: id, [keys.query]: query, [keys.time]: new Date(now).toISOString() }
}

import type { TitleKind } from '../catalog'
import { cleanMovieTitle, cleanSeriesTitle, collapseBlanks, foldAccents, stripQualityTags } from './clean'
import { compareByQualityRank, type QualityTexts, qualityScore } from './quality'

interface Named {
  name: string
}

/** The form in which titles are compared: lower case, no accents, no years, words with one blank between them. */
export function normalizeTitleForMatch(title: string): string {
  const rest = foldAccents(title.toLowerCase().trim())
    .replace(/\(\s*(19|20)\d{2}\s*\)/g, ' ')
    .replace(/\b(19|20)\d{2}\b/g, ' ')
    .replace(/[.\-–—_:]+/g, ' ')
    .replace(/[^\p{L}\p{N}\s]/gu, ' ')
  return collapseBlanks(rest)
}

/** How alike two normalised titles are, from 0 to 1. A title inside the other scores from 0.85 to 0.97. */
export function titleSimilarity(a: string, b: string): number {
  if (!a || !b) return 0
  if (a === b) return 1
  const [shorter, longer] = a.length < b.length ? [a, b] : [b, a]
  if (shorter.length >= 4 && longer.includes(shorter)) return 0.85 + (0.12 * shorter.length) / longer.length
  const wordsOf = (text: string) => text.split(' ').filter(word => word.length >= 2)
  return wordOverlap(wordsOf(a), wordsOf(b))
}

/** Common words of two texts in relation to all their words. */
export function wordOverlap(words: readonly string[], others: readonly string[]): number {
  const [first, second] = [new Set(words), new Set(others)]
  const common = [...first].filter(word => second.has(word)).length
  return common && common / (first.size + second.size - common)
}

export interface TitleMatch<Item> {
  item: Item
  similarity: number
}

/** From here on two titles mean the same. */
export const leastSimilarity: Record<TitleKind, number> = { series: 0.74, movie: 0.78 }

/** The most similar series first. Films are all similar enough, so their best copy comes first. */
export function rankMatches<Item extends QualityTexts & Named>(
  kind: TitleKind,
  matches: readonly TitleMatch<Item>[],
): Item[] {
  const quality = (item: Item) => (kind === 'movie' ? qualityScore(item) : 0)
  return matches
    .filter(({ similarity }) => similarity >= leastSimilarity[kind])
    .map(match => ({ ...match, quality: quality(match.item) }))
    .sort((a, b) => b.quality - a.quality || b.similarity - a.similarity)
    .map(({ item }) => item)
}

function matchCatalog<Item extends QualityTexts & Named>(
  kind: TitleKind,
  title: string,
  items: readonly Item[],
): Item[] {
  const clean = kind === 'movie' ? cleanMovieTitle : cleanSeriesTitle
  const keyOf = (text: string) => normalizeTitleForMatch(clean(text))
  const key = keyOf(title)
  if (!key) return []
  const matches = items.map(item => ({ item, similarity: titleSimilarity(key, keyOf(item.name)) }))
  return rankMatches(kind, matches)
}

/** The series that a title means. */
export function matchCatalogSeries<Item extends Named>(title: string, items: readonly Item[]): Item[] {
  return matchCatalog('series', title, items)
}

/** The films that a title means. */
export function matchCatalogMovies<Item extends Named & QualityTexts>(
  title: string,
  items: readonly Item[],
): Item[] {
  return matchCatalog('movie', title, items)
}

export function bestSeriesMatch<Item extends Named>(title: string, items: readonly Item[]): Item | undefined {
  return matchCatalogSeries(title, items)[0]
}

export function bestMovieMatch<Item extends Named & QualityTexts>(
  title: string,
  items: readonly Item[],
): Item | undefined {
  return matchCatalogMovies(title, items)[0]
}

function itemsContaining<Item extends Named>(
  query: string,
  items: readonly Item[],
  clean: (name: string) => string,
): Item[] {
  const plain = (text: string) => foldAccents(text.toLowerCase())
  const wanted = plain(query.trim())
  if (!wanted) return []
  return items.filter(({ name }) => plain(name).includes(wanted) || plain(clean(name)).includes(wanted))
}

/** Channels whose name holds the query, with or without their quality tags; the best copies first. */
export function searchItemsByName<Item extends Named & QualityTexts & { bitrate?: number | null }>(
  query: string,
  items: readonly Item[],
): Item[] {
  return itemsContaining(query, items, stripQualityTags).sort(compareByQualityRank)
}

/** The looser search for a title that nothing is similar to: names that contain it. */
export function filterItemsByQuery<Item extends Named>(
  query: string,
  items: readonly Item[],
  series: boolean,
): Item[] {
  return itemsContaining(query, items, series ? cleanSeriesTitle : cleanMovieTitle)
}

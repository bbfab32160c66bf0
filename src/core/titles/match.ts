import { cleanMovieTitle, cleanSeriesTitle, collapseBlanks, foldAccents, stripQualityTags } from './clean'
import { compareByQualityRank, type QualityTexts } from './quality'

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

/** Common words of two texts in relation to all their words. */
export function wordOverlap(words: readonly string[], others: readonly string[]): number {
  const [first, second] = [new Set(words), new Set(others)]
  const common = [...first].filter(word => second.has(word)).length
  return common && common / (first.size + second.size - common)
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

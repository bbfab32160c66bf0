import { collapseBlanks, foldAccents } from './clean'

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

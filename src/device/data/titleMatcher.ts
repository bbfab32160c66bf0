import type { TitleKind } from '../../core/catalogue'
import { leastSimilarity, type TitleMatch, titleSimilarity } from '../../core/titles/match'
import { comparedTitle, isTelling, listAt, numberOfText, type TitleTable, textAt } from './titleTable'

/**
 * Finds the titles that are alike without comparing all of them: candidates share their rarest words, stand inside
 * the title that is looked for, or contain it. Copies of a title in several qualities are compared once.
 */
export class TitleMatcher {
  readonly #kind: TitleKind
  readonly #leastSimilarity: number
  readonly #table: TitleTable

  constructor(kind: TitleKind, table: TitleTable) {
    this.#kind = kind
    this.#leastSimilarity = leastSimilarity[kind]
    this.#table = table
  }

  /** The items whose title is like this one, the most similar first. */
  similarTo(name: string, most = Number.POSITIVE_INFINITY): TitleMatch<number>[] {
    const title = comparedTitle(this.#kind, name)
    if (!title) return []
    const words = title.split(' ')
    const candidates = new Set([
      ...this.#inside(words),
      ...this.#around(title, words),
      ...this.#sharing(words),
    ])
    const similar = Array.from(candidates, number => ({
      number,
      similarity: titleSimilarity(title, textAt(this.#table.titles, number)),
    }))
      .filter(({ similarity }) => similarity >= this.#leastSimilarity)
      .sort((a, b) => b.similarity - a.similarity)
    const found: TitleMatch<number>[] = []
    for (const { number, similarity } of similar) {
      for (const item of listAt(this.#table.itemsOf, number)) found.push({ item, similarity })
      if (found.length >= most) break
    }
    return found.slice(0, most)
  }

  *#inside(words: string[]) {
    for (let start = 0; start < words.length; start++) {
      for (let end = start + 1; end <= words.length; end++) {
        const number = numberOfText(this.#table.titles, words.slice(start, end).join(' '))
        if (number !== undefined) yield number
      }
    }
  }

  *#around(title: string, words: string[]) {
    if (title.length < 4) return
    // Only the outer words may go on in the other title.
    const pieces = words.map((word, i) => `${i > 0 ? '\n' : ''}${word}${i < words.length - 1 ? '\n' : ''}`)
    const longest = pieces.reduce((a, b) => (b.length > a.length ? b : a))
    for (const word of this.#wordsContaining(longest)) {
      for (const number of this.#titlesWith(word))
        if (textAt(this.#table.titles, number).includes(title)) yield number
    }
  }

  *#sharing(words: string[]) {
    const telling = new Set(words.filter(isTelling))
    const needed = Math.ceil(telling.size * this.#leastSimilarity)
    const mostWords = telling.size / this.#leastSimilarity
    // Whoever shares that many words shares at least one of the rarest.
    const postings = Array.from(telling, word => this.#titlesWith(word)).sort((a, b) => a.length - b.length)
    for (const titles of postings.slice(0, telling.size - needed + 1)) {
      for (const number of titles) {
        const wordCount = this.#table.wordCounts[number]!
        if (wordCount < needed || wordCount > mostWords) continue
        const shared = textAt(this.#table.titles, number)
          .split(' ')
          .filter(word => telling.has(word))
        if (shared.length >= needed) yield number
      }
    }
  }

  #titlesWith(word: string): Uint32Array {
    const { words, titlesWith } = this.#table
    const number = numberOfText(words, word)
    return number === undefined ? new Uint32Array() : listAt(titlesWith, number)
  }

  *#wordsContaining(piece: string) {
    const { joined } = this.#table.words
    for (let at = joined.indexOf(piece); at >= 0; ) {
      const start = piece.startsWith('\n') ? at + 1 : joined.lastIndexOf('\n', at) + 1
      const end = joined.indexOf('\n', start)
      yield joined.slice(start, end)
      at = joined.indexOf(piece, end)
    }
  }
}

import type { TitleKind } from '../../core/catalog'
import { leastSimilarity, type TitleMatch, titleSimilarity } from '../../core/titles/match'
import { comparedTitle, listAt, numberOfText, type TitleTable, textAt } from './titleTable'

/**
 * Finds the titles that are alike without comparing all of them: candidates share their rarest words, stand inside
 * the title that is looked for, or contain it. Copies of a title in several qualities are compared once.
 */
export class TitleMatcher {
  readonly #kind: TitleKind
  readonly #leastSimilarity: number
  readonly #table: TitleTable
  /** For each word the last lookup that had it. */
  readonly #lookupWith: Uint32Array
  #lookup = 0

  constructor(kind: TitleKind, table: TitleTable) {
    this.#lookupWith = new Uint32Array(table.words.starts.length)
    this.#kind = kind
    this.#leastSimilarity = leastSimilarity[kind]
    this.#table = table
  }

  /** The items whose title is like this one, the most similar first. */
  similarTo(name: string, most = Number.POSITIVE_INFINITY): TitleMatch<number>[] {
    const title = comparedTitle(this.#kind, name)
    if (!title) return []
    const words = title.split(' ')
    const similarities = this.#sharing(title, words)
    for (const numbers of [this.#inside(words), this.#around(title, words)]) {
      for (const number of numbers) similarities.set(number, this.#similarity(title, number))
    }
    const similar = Array.from(similarities, ([number, similarity]) => ({ number, similarity }))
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
    const { starts } = this.#table.titles
    for (const titles of this.#titlesAround(words)) {
      for (const number of titles) {
        const isLonger = starts[number + 1]! - starts[number]! > title.length + 1
        if (isLonger && textAt(this.#table.titles, number).includes(title)) yield number
      }
    }
  }

  /** Those that may hold these words in a row, of which only the outer ones may be parts of longer words. */
  #titlesAround(words: string[]): Uint32Array[] {
    const inner = words.slice(1, -1).map(word => this.#titlesWith(word))
    if (inner.length) return [inner.reduce((a, b) => (b.length < a.length ? b : a))]
    const [first = '', last] = words
    const longest = last === undefined ? first : last.length > first.length ? `\n${last}` : `${first}\n`
    return Array.from(this.#wordsContaining(longest), word => this.#titlesWith(word))
  }

  /** Titles with common words. Most of them are judged by the numbers of their words, which is much quicker. */
  #sharing(title: string, words: string[]): Map<number, number> {
    const { wordsOf, titlesWith, titles } = this.#table
    const similarities = new Map<number, number>()
    const telling = new Set(words.filter(word => word.length >= 2))
    const needed = Math.ceil(telling.size * this.#leastSimilarity)
    const known = Array.from(telling, word => numberOfText(this.#table.words, word)).filter(
      word => word !== undefined,
    )
    const lookup = ++this.#lookup
    for (const word of known) this.#lookupWith[word] = lookup
    // Whoever shares that many words shares at least one of the rarest.
    const rarest = known
      .map(word => listAt(titlesWith, word))
      .sort((a, b) => a.length - b.length)
      .slice(0, Math.max(0, known.length - needed + 1))
    for (const numbers of rarest) {
      for (const number of numbers) {
        const [start, end] = [wordsOf.starts[number]!, wordsOf.starts[number + 1]!]
        if (end - start < needed) continue
        const shared = this.#sharedWords(start, end)
        if (shared < needed) continue
        // Longer titles that contain this one are found by `around`; a shorter one may stand inside it.
        const isLonger = titles.starts[number + 1]! - titles.starts[number]! > title.length + 1
        const similarity = isLonger
          ? shared / (this.#tellingWords(start, end) + telling.size - shared)
          : this.#similarity(title, number)
        if (similarity >= this.#leastSimilarity) similarities.set(number, similarity)
      }
    }
    return similarities
  }

  #sharedWords(start: number, end: number): number {
    const { numbers } = this.#table.wordsOf
    let shared = 0
    for (let i = start; i < end; i++) if (this.#lookupWith[numbers[i]!] === this.#lookup) shared++
    return shared
  }

  /** Words of one letter don't count. */
  #tellingWords(start: number, end: number): number {
    const { wordsOf, words } = this.#table
    let telling = 0
    for (let i = start; i < end; i++) {
      const word = wordsOf.numbers[i]!
      if (words.starts[word + 1]! - words.starts[word]! > 2) telling++
    }
    return telling
  }

  #similarity(title: string, number: number): number {
    return titleSimilarity(title, textAt(this.#table.titles, number))
  }

  #titlesWith(word: string): Uint32Array {
    const number = numberOfText(this.#table.words, word)
    return number === undefined ? new Uint32Array() : listAt(this.#table.titlesWith, number)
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

import type { TitleKind } from '../../core/catalogue'
import { cleanMovieTitle, cleanSeriesTitle } from '../../core/titles/clean'
import {
  leastSimilarity,
  normalizeTitleForMatch,
  type TitleMatch,
  titleSimilarity,
} from '../../core/titles/match'

/**
 * Finds the titles that are alike without comparing all of them: candidates share their rarest words, stand inside
 * the title that is looked for, or contain it. Copies of a title in several qualities are compared once.
 */
export class TitleMatcher {
  readonly #clean: (title: string) => string
  readonly #leastSimilarity: number
  readonly #titles: string[] = []
  /** Of words that can be shared: those of two letters or more. */
  readonly #wordCounts: number[] = []
  readonly #numberOf = new Map<string, number>()
  readonly #firstItems: number[] = []
  readonly #furtherItems = new Map<number, number[]>()
  readonly #titlesWith = new Map<string, number[]>()
  /** All words in one text: the quickest way to those that contain a piece of one. */
  #vocabulary?: string

  constructor(kind: TitleKind) {
    this.#leastSimilarity = leastSimilarity[kind]
    this.#clean = kind === 'movie' ? cleanMovieTitle : cleanSeriesTitle
  }

  titleOf(name: string): string {
    return normalizeTitleForMatch(this.#clean(name))
  }

  add(item: number, name: string) {
    const title = this.titleOf(name)
    const known = this.#numberOf.get(title)
    if (known !== undefined) return void addTo(this.#furtherItems, known, item)
    const number = this.#titles.push(title) - 1
    this.#numberOf.set(title, number)
    this.#firstItems.push(item)
    const words = title.split(' ').filter((word, i, all) => all.indexOf(word) === i)
    this.#wordCounts.push(words.filter(isTelling).length)
    for (const word of words) addTo(this.#titlesWith, word, number)
    this.#vocabulary = undefined
  }

  /** The items whose title is like this one, the most similar first. */
  similarTo(name: string): TitleMatch<number>[] {
    const title = this.titleOf(name)
    if (!title) return []
    const words = title.split(' ')
    const candidates = new Set([
      ...this.#inside(words),
      ...this.#around(title, words),
      ...this.#sharing(words),
    ])
    return Array.from(candidates, number => ({
      number,
      similarity: titleSimilarity(title, this.#titles[number]!),
    }))
      .filter(({ similarity }) => similarity >= this.#leastSimilarity)
      .sort((a, b) => b.similarity - a.similarity)
      .flatMap(({ number, similarity }) => this.#itemsOf(number).map(item => ({ item, similarity })))
  }

  #itemsOf(number: number) {
    return [this.#firstItems[number]!, ...(this.#furtherItems.get(number) ?? [])]
  }

  *#inside(words: string[]) {
    for (let start = 0; start < words.length; start++) {
      for (let end = start + 1; end <= words.length; end++) {
        const number = this.#numberOf.get(words.slice(start, end).join(' '))
        if (number !== undefined) yield number
      }
    }
  }

  *#around(title: string, words: string[]) {
    if (title.length < 4) return
    const longest = words.reduce((a, b) => (b.length > a.length ? b : a))
    for (const word of this.#wordsContaining(longest)) {
      for (const number of this.#titlesWith.get(word)!)
        if (this.#titles[number]!.includes(title)) yield number
    }
  }

  *#sharing(words: string[]) {
    const telling = [...new Set(words)].filter(isTelling)
    const needed = Math.ceil(telling.length * this.#leastSimilarity)
    const mostWords = telling.length / this.#leastSimilarity
    // Whoever shares that many words shares at least one of the rarest.
    const postings = telling.map(word => this.#titlesWith.get(word) ?? []).sort((a, b) => a.length - b.length)
    for (const titles of postings.slice(0, telling.length - needed + 1)) {
      for (const number of titles) {
        const words = this.#wordCounts[number]!
        if (words >= needed && words <= mostWords) yield number
      }
    }
  }

  *#wordsContaining(piece: string) {
    this.#vocabulary ??= `\n${[...this.#titlesWith.keys()].join('\n')}\n`
    const words = this.#vocabulary
    for (let at = words.indexOf(piece); at >= 0; ) {
      const end = words.indexOf('\n', at)
      yield words.slice(words.lastIndexOf('\n', at) + 1, end)
      at = words.indexOf(piece, end)
    }
  }
}

function addTo<Key>(lists: Map<Key, number[]>, key: Key, value: number) {
  const list = lists.get(key)
  if (list) list.push(value)
  else lists.set(key, [value])
}

const isTelling = (word: string) => word.length >= 2

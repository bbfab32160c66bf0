import type { TitleKind } from '../../core/catalog'
import { cleanMovieTitle, cleanSeriesTitle } from '../../core/titles/clean'
import { normalizeTitleForMatch } from '../../core/titles/match'

/**
 * The titles of one kind, each once, with the items that have it and the words that are in it. All of it is plain
 * memory, so that hundreds of thousands of titles are written to a file and read back within milliseconds.
 */
export interface TitleTable {
  titles: NumberedTexts
  itemsOf: NumberLists<Float64Array>
  /** For each title its words, each once. */
  wordsOf: NumberLists<Uint32Array>
  words: NumberedTexts
  /** For each word the titles that it is in. */
  titlesWith: NumberLists<Uint32Array>
}

/** The form in which titles are compared. */
export function comparedTitle(kind: TitleKind, name: string): string {
  return normalizeTitleForMatch(kind === 'movie' ? cleanMovieTitle(name) : cleanSeriesTitle(name))
}

export class TitleTableBuilder {
  readonly #kind: TitleKind
  readonly #titles = new Map<string, number>()
  readonly #items: number[] = []
  /** For each item the number of its title. */
  readonly #titleOfItem: number[] = []

  constructor(kind: TitleKind) {
    this.#kind = kind
  }

  add(item: number, name: string) {
    const title = comparedTitle(this.#kind, name)
    if (!title) return
    this.#items.push(item)
    this.#titleOfItem.push(numberIn(this.#titles, title))
  }

  build(): TitleTable {
    const words = new Map<string, number>()
    const wordStarts = new Uint32Array(this.#titles.size + 1)
    const wordNumbers: number[] = []
    const titleOfWord: number[] = []
    for (const [title, number] of this.#titles) {
      for (const word of new Set(title.split(' '))) {
        wordNumbers.push(numberIn(words, word))
        titleOfWord.push(number)
      }
      wordStarts[number + 1] = wordNumbers.length
    }
    return {
      titles: numberTexts([...this.#titles.keys()]),
      itemsOf: grouped(this.#titleOfItem, Float64Array.from(this.#items), this.#titles.size),
      wordsOf: { starts: wordStarts, numbers: Uint32Array.from(wordNumbers) },
      words: numberTexts([...words.keys()]),
      titlesWith: grouped(wordNumbers, Uint32Array.from(titleOfWord), words.size),
    }
  }
}

function numberIn(numbers: Map<string, number>, text: string): number {
  const known = numbers.get(text)
  if (known !== undefined) return known
  numbers.set(text, numbers.size)
  return numbers.size - 1
}

/** Different texts in one, and where to look for the number of each. */
export interface NumberedTexts {
  /** Each between two line feeds. */
  joined: string
  starts: Uint32Array
  /** Numbers from 1 on, at or soon after the place that the text's hash names; 0 ends the search. */
  places: Uint32Array
}

function numberTexts(texts: readonly string[]): NumberedTexts {
  const starts = new Uint32Array(texts.length + 1)
  const places = new Uint32Array(2 ** Math.ceil(Math.log2(texts.length + 1) + 1))
  for (const [number, text] of texts.entries()) {
    starts[number + 1] = starts[number]! + text.length + 1
    let place = hashOf(text) % places.length
    while (places[place]) place = (place + 1) % places.length
    places[place] = number + 1
  }
  return { joined: `\n${texts.join('\n')}\n`, starts, places }
}

export function textAt({ joined, starts }: NumberedTexts, number: number): string {
  return joined.slice(starts[number]! + 1, starts[number + 1])
}

export function numberOfText(texts: NumberedTexts, text: string): number | undefined {
  const { places } = texts
  for (let place = hashOf(text) % places.length; places[place]; place = (place + 1) % places.length) {
    const number = places[place]! - 1
    if (textAt(texts, number) === text) return number
  }
  return undefined
}

function hashOf(text: string): number {
  let hash = 0x811c9dc5
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193)
  return hash >>> 0
}

/** Many short lists in one. */
export interface NumberLists<Numbers extends Uint32Array | Float64Array> {
  starts: Uint32Array
  numbers: Numbers
}

/** The values by the list that each belongs to, in their order. */
function grouped<Numbers extends Uint32Array | Float64Array>(
  listOfValue: readonly number[],
  values: Numbers,
  lists: number,
): NumberLists<Numbers> {
  const starts = new Uint32Array(lists + 1)
  for (const list of listOfValue) starts[list + 1]!++
  for (let list = 0; list < lists; list++) starts[list + 1]! += starts[list]!
  const next = starts.slice()
  const numbers = values.slice() as Numbers
  for (const [i, list] of listOfValue.entries()) numbers[next[list]!++] = values[i]!
  return { starts, numbers }
}

export function listAt<Numbers extends Uint32Array | Float64Array>(
  { starts, numbers }: NumberLists<Numbers>,
  i: number,
): Numbers {
  return numbers.subarray(starts[i], starts[i + 1]) as Numbers
}

import type { TitleKind } from '../../core/catalogue'
import { cleanMovieTitle, cleanSeriesTitle } from '../../core/titles/clean'
import { normalizeTitleForMatch } from '../../core/titles/match'

/**
 * The titles of one kind, each once, with the items that have it and the words that are in it. All of it is plain
 * memory, so that hundreds of thousands of titles are written to a file and read back within milliseconds.
 */
export interface TitleTable {
  titles: NumberedTexts
  itemsOf: NumberLists<Float64Array>
  /** For each title the words that it can share: those of two letters or more, each once. */
  wordsOf: NumberLists<Uint32Array>
  words: NumberedTexts
  /** For each word the titles that it is in. */
  titlesWith: NumberLists<Uint32Array>
}

/** The form in which titles are compared. */
export function comparedTitle(kind: TitleKind, name: string): string {
  return normalizeTitleForMatch(kind === 'movie' ? cleanMovieTitle(name) : cleanSeriesTitle(name))
}

export const isTelling = (word: string) => word.length >= 2

export class TitleTableBuilder {
  readonly #kind: TitleKind
  readonly #items = new Map<string, number[]>()

  constructor(kind: TitleKind) {
    this.#kind = kind
  }

  add(item: number, name: string) {
    const title = comparedTitle(this.#kind, name)
    if (!title) return
    const items = this.#items.get(title)
    if (items) items.push(item)
    else this.#items.set(title, [item])
  }

  /** In turns of some ten milliseconds. */
  async build(): Promise<TitleTable> {
    const titles = [...this.#items.keys()]
    const words = new Map<string, number>()
    const wordsOf: number[][] = []
    const titlesWith: number[][] = []
    for (const [number, title] of titles.entries()) {
      if (number % titlesPerTurn === 0) await nextTurn()
      const own: number[] = []
      for (const word of new Set(title.split(' '))) {
        let wordNumber = words.get(word)
        if (wordNumber === undefined) {
          wordNumber = titlesWith.push([]) - 1
          words.set(word, wordNumber)
        }
        titlesWith[wordNumber]!.push(number)
        if (isTelling(word)) own.push(wordNumber)
      }
      wordsOf.push(own)
    }
    await nextTurn()
    const numberedTitles = numberTexts(titles)
    await nextTurn()
    return {
      titles: numberedTitles,
      itemsOf: joinLists([...this.#items.values()], Float64Array),
      wordsOf: joinLists(wordsOf, Uint32Array),
      words: numberTexts([...words.keys()]),
      titlesWith: joinLists(titlesWith, Uint32Array),
    }
  }
}

const titlesPerTurn = 20_000
const nextTurn = () => new Promise(setImmediate)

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

function joinLists<Numbers extends Uint32Array | Float64Array>(
  lists: readonly number[][],
  Type: new (length: number) => Numbers,
): NumberLists<Numbers> {
  const starts = new Uint32Array(lists.length + 1)
  for (const [i, list] of lists.entries()) starts[i + 1] = starts[i]! + list.length
  const numbers = new Type(starts[lists.length]!)
  for (const [i, list] of lists.entries()) numbers.set(list, starts[i])
  return { starts, numbers }
}

export function listAt<Numbers extends Uint32Array | Float64Array>(
  { starts, numbers }: NumberLists<Numbers>,
  i: number,
): Numbers {
  return numbers.subarray(starts[i], starts[i + 1]) as Numbers
}

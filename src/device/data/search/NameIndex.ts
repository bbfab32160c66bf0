import { soundOf } from '../../../core/search/soundOf'
import { spacedWords } from '../../../core/titles/words'

/** Years that aren't indexed: a search for "2001" doesn't mean all films of that year. */
const years = /[([](?:19|20)\d{2}[)\]]| - (?:19|20)\d{2}\b/g
/** Matches "S.W.A.T." and "9-1-1", whose characters `spacedWords` has separated with spaces. */
const initials = / (?:\p{L} ){3,}| (?:\p{N} ){3,}/gu

/** Index of the words in many names. */
export class NameIndex {
  /** Each word with its number. */
  readonly words: ReadonlyMap<string, number>
  /** The sound of each word, by its number. */
  readonly sounds: readonly string[]
  /** How many words each name has. */
  readonly lengths: Uint8Array
  readonly #starts: Uint32Array
  readonly #names: Uint32Array
  /** All words in one string, which is much faster to search than many short ones. */
  readonly #text: string

  constructor({ words, sounds, lengths, wordsInNames }: NameIndexBuilder) {
    this.words = words
    this.sounds = sounds
    this.#text = `\n${[...words.keys()].join('\n')}\n`
    this.lengths = Uint8Array.from(lengths)
    this.#starts = new Uint32Array(words.size + 1)
    for (const word of wordsInNames) this.#starts[word + 1]!++
    for (let word = 0; word < words.size; word++) this.#starts[word + 1]! += this.#starts[word]!
    this.#names = new Uint32Array(wordsInNames.length)
    const next = this.#starts.slice()
    for (let name = 0, at = 0; name < lengths.length; name++)
      for (const end = at + lengths[name]!; at < end; at++) this.#names[next[wordsInNames[at]!]!++] = name
  }

  /** The numbers of the names that contain a word, in ascending order. */
  namesWith(word: string): Uint32Array {
    const number = this.words.get(word)
    return number === undefined
      ? new Uint32Array()
      : this.#names.subarray(this.#starts[number], this.#starts[number + 1])
  }

  *namesWithAll(words: readonly string[]): Iterable<number> {
    const [fewest, ...others] = words.map(word => this.namesWith(word)).sort((a, b) => a.length - b.length)
    const places = others.map(() => 0)
    const holds = (names: Uint32Array, i: number, name: number) => {
      while (names[places[i]!]! < name) places[i]!++
      return names[places[i]!] === name
    }
    for (const name of fewest!) if (others.every((names, i) => holds(names, i, name))) yield name
  }

  wordsThatBeginWith(letters: string): Iterable<string> {
    return this.wordsThatHold(`\n${letters}`)
  }

  *wordsThatHold(letters: string): Iterable<string> {
    let end = 0
    for (let at = this.#text.indexOf(letters); at >= 0; at = this.#text.indexOf(letters, end)) {
      end = this.#text.indexOf('\n', at + 1)
      yield this.#text.slice(this.#text.lastIndexOf('\n', at) + 1, end)
    }
  }
}

export class NameIndexBuilder {
  readonly words = new Map<string, number>()
  readonly sounds: string[] = []
  readonly lengths: number[] = []
  /** For each name in turn, the numbers of its words. */
  readonly wordsInNames: number[] = []
  /** For each word, the number of the most recently added name that contains it. */
  readonly #lastNames: number[] = []

  /** Takes names separated by line feeds. */
  add(lines: string) {
    const newWords: string[] = []
    for (const line of spacedWords(lines.replace(years, ' ')).split('\n')) {
      const before = this.wordsInNames.length
      for (const word of line.split(' ')) if (word && this.#addWord(word)) newWords.push(word)
      // People type initials as one word, such as "swat" or "911".
      for (const letters of line.match(initials) ?? []) {
        const word = letters.replaceAll(' ', '')
        if (this.#addWord(word)) newWords.push(word)
      }
      this.lengths.push(this.wordsInNames.length - before)
    }
    if (newWords.length) this.sounds.push(...soundOf(newWords.join('\n')).split('\n'))
  }

  /** Adds a word to the name being read. Returns true if it is the word's first occurrence in the whole index. */
  #addWord(word: string): boolean {
    const known = this.words.get(word)
    const number = known ?? this.words.size
    if (known === undefined) this.words.set(word, number)
    else if (this.#lastNames[number] === this.lengths.length) return false
    this.#lastNames[number] = this.lengths.length
    this.wordsInNames.push(number)
    return known === undefined
  }
}

import { readName } from '../titles/readName'
import { numberOr, numberWords, wordsOf } from '../titles/words'
import { isPluralOf, mostTypingErrors, typingErrors, weightOf } from './words'

/**
 * Names that contain every word of the phrase score at least this much. Similar ones may, too: "Toy Story 2" for "toy
 * story 3".
 */
export const wholeAnswer = 0.8
/** Anything below this score isn't a match. */
export const leastAnswer = 0.45

const comparedWords = (text: string) => wordsOf(text).map(numberOr)
const numberAtEnd = new RegExp(
  `(?<=...)(?:${[...numberWords.keys()].filter(word => word.length > 2).join('|')})$`,
)
/** Replaces a number word at the end with digits, so that "telecinco" matches "Tele 5". */
const withDigits = (joined: string) => joined.replace(numberAtEnd, numberOr)
const isTelling = (word: string) => weightOf(word) > 0.5
const totalWeight = (words: readonly string[]) => words.reduce((sum, word) => sum + weightOf(word), 0)

/**
 * Returns a function that scores how well a name matches the phrase, from 0 to 1. Labels and qualities around the title
 * don't count, and neither does the year, unless the phrase contains it.
 */
export function fitOf(phrase: string): (name: string) => number {
  const words = comparedWords(phrase)
  const joined = words.join('')
  const asDigits = withDigits(joined)
  const telling = words.filter(isTelling).join(' ')
  const asked = totalWeight(words)
  return name => {
    const read = readName(name)
    const written = wordsOf(read.title)
    const title = written.map(numberOr)
    if (!title.length || !words.length) return 0
    const all = title.join('')
    // "spiderman" means "Spider-Man".
    if (withDigits(all) === asDigits) return 1
    // "vengadores" is more likely to mean "Los Vengadores" than "Vengadores: Endgame".
    const isWhole = words.every(word => title.includes(word)) && title.filter(isTelling).join(' ') === telling
    if (isWhole && telling) return 0.98
    // "frozen" is more likely to mean "Frozen: El reino del hielo" than "Frozen II".
    if (comparedWords(read.title.split(/[:,]| - /)[0]!).join('') === joined) return 0.97
    const used = new Set<number>()
    let held = 0
    for (const word of words) {
      // The phrase may contain the film's year: "dune 1984".
      const [likeness, place] = word === `${read.year}` ? [1, -1] : mostAlike(word, written, used)
      if (place >= 0) used.add(place)
      held += likeness * weightOf(word)
    }
    let answers = held / asked
    if (answers < 0.95 && joined.length >= 4) {
      if (all.startsWith(joined)) answers = 0.95
      else if (typingErrors(joined, all, 2) <= mostTypingErrors(joined)) answers = Math.max(answers, 0.9)
    }
    // One or two letters match the beginning of any word, because the user may still be typing.
    if (joined.length < 3 && written.some(word => word.startsWith(joined))) answers = Math.max(answers, 0.6)
    const told = [...used].reduce((sum, place) => sum + weightOf(title[place]!), 0) / totalWeight(title)
    const begins = `${title.join(' ')} `.startsWith(`${words.join(' ')} `) ? 0.02 : 0
    return Math.min(0.99, 0.8 * answers + 0.17 * told + begins)
  }
}

function mostAlike(
  word: string,
  written: readonly string[],
  used: ReadonlySet<number>,
): [likeness: number, place: number] {
  let [best, place] = [0, -1]
  for (const [i, other] of written.entries()) {
    const likeness = used.has(i) ? 0 : likenessOf(word, other)
    if (likeness > best) [best, place] = [likeness, i]
  }
  return [best, place]
}

function likenessOf(word: string, written: string): number {
  const other = numberOr(written)
  if (word === other) return 1
  // "perdido" is more likely to mean "Perdidos" than "Ángel perdido".
  if (isPluralOf(word, other) || isPluralOf(other, word)) return 0.95
  if (/^\d+$/.test(word)) return 0
  // "cuat" is the beginning of "Cuatro", which is otherwise compared as "4".
  if (word.length >= 3 && written.startsWith(word)) return 0.75
  if (/^\d+$/.test(other)) return 0
  // "24h" means "24 Horas".
  if (isShortFor(other, word) || (word.length === 1 && isShortFor(word, other))) return 0.6
  const most = mostTypingErrors(word)
  const errors = most ? typingErrors(word, other, most) : 1
  if (errors <= most) return 0.9 - 0.1 * errors
  return word.length >= 4 && other.includes(word) ? 0.75 : 0
}

/**
 * Whether `short` consists of the word's first and last letters, as in "Mr" for "mister", or only of its first, as in
 * "M+" for a platform.
 */
const isShortFor = (short: string, word: string) =>
  word.length > 3 &&
  short[0] === word[0] &&
  (short.length === 1 || (short.length === 2 && short[1] === word.at(-1)))

import { numberOr, quietWords } from '../titles/words'

const smallWords = new Set([...quietWords, ...'lo de del al e en of in on'.split(' ')])

/** How much a word helps to identify a title, from 0 to 1. Articles and the like hardly help. */
export const weightOf = (word: string): number =>
  smallWords.has(word) ? 0.2 : /^\d+$/.test(numberOr(word)) ? 0.8 : 1

const isDigit = (code: number) => code >= 48 && code < 58
/** Rows of the comparison table. They are reused, because a word is compared with every word in a large list. */
let [before, row, next] = [new Uint8Array(256), new Uint8Array(256), new Uint8Array(256)]

/**
 * The number of typing errors between two words, up to `most` + 1. Two swapped letters count as one error, a digit
 * instead of a letter as two: "tele5" isn't "telea".
 */
export function typingErrors(a: string, b: string, most: number): number {
  const tooMany = most + 1
  if (Math.abs(a.length - b.length) > most || b.length >= row.length) return tooMany
  for (let j = 0; j <= b.length; j++) row[j] = Math.min(j, tooMany)
  for (let i = 1; i <= a.length; i++) {
    const letter = a.charCodeAt(i - 1)
    // Compares only letters up to `most` positions apart: others would need too many errors.
    const [first, last] = [Math.max(1, i - most), Math.min(b.length, i + most)]
    let fewest = first === 1 ? Math.min(i, tooMany) : tooMany
    next[first - 1] = fewest
    for (let j = first; j <= last; j++) {
      const other = b.charCodeAt(j - 1)
      const wrong = letter === other ? 0 : isDigit(letter) === isDigit(other) ? 1 : 2
      let errors = Math.min(row[j - 1]! + wrong, next[j - 1]! + 1, row[j]! + 1)
      if (i > 1 && j > 1 && letter === b.charCodeAt(j - 2) && other === a.charCodeAt(i - 2))
        errors = Math.min(errors, before[j - 2]! + 1)
      next[j] = errors
      if (errors < fewest) fewest = errors
    }
    if (last < b.length) next[last + 1] = tooMany
    if (fewest > most) return tooMany
    ;[before, row, next] = [row, next, before]
  }
  return Math.min(row[b.length]!, tooMany)
}

export const isPluralOf = (word: string, other: string): boolean =>
  other.length > 2 && (word === `${other}s` || word === `${other}es`)

export const mostTypingErrors = (word: string): number => (word.length >= 7 ? 2 : word.length >= 4 ? 1 : 0)

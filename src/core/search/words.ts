import { numberOr, quietWords } from '../titles/words'

const smallWords = new Set([...quietWords, ...'lo de del al e en of in on'.split(' ')])

/** How much a word tells of what it names. */
export const weightOf = (word: string): number =>
  smallWords.has(word) ? 0.2 : /^\d+$/.test(numberOr(word)) ? 0.8 : 1

/** How many typing errors make one word of two, up to `most` and one more. Two letters that changed places are one. */
export function typingErrors(a: string, b: string, most: number): number {
  if (Math.abs(a.length - b.length) > most) return most + 1
  let [before, row]: number[][] = [[], Array.from({ length: b.length + 1 }, (_, i) => i)]
  for (let i = 1; i <= a.length; i++) {
    const next = [i]
    for (let j = 1; j <= b.length; j++) {
      const isSame = a[i - 1] === b[j - 1]
      const isSwapped = i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1]
      next[j] = Math.min(row![j]! + 1, next[j - 1]! + 1, row![j - 1]! + (isSame ? 0 : 1))
      if (isSwapped) next[j] = Math.min(next[j]!, before![j - 2]! + 1)
    }
    if (Math.min(...next) > most) return most + 1
    ;[before, row] = [row, next]
  }
  return row![b.length]!
}

export const mostTypingErrors = (word: string): number => (word.length >= 7 ? 2 : word.length >= 4 ? 1 : 0)

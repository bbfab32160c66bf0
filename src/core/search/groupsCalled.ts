import { wordsOf } from '../titles/words'
import { isPluralOf, weightOf } from './words'

export interface GroupWords {
  /** Any number that identifies the group. */
  id: number
  words: readonly string[]
}

/** "infantiles" also finds the group "INFANTIL", but "news" doesn't find "NEW". */
const isSame = (word: string, other: string) =>
  other === word || (other.length > 3 && isPluralOf(word, other))
const isBegun = (word: string, other: string) =>
  isSame(word, other) || (word.length > 3 && other.startsWith(word))

const isYear = (word: string) => /^(?:19|20)\d\d$/.test(word)

/**
 * Finds the groups whose names contain all meaningful words of the phrase: "terror" finds "ES | TERROR". The first four
 * letters of a word are enough, because the user may still be typing. "estrenos 2025" finds "ESTRENOS 2024" only if no
 * group is from 2025.
 */
export function groupsCalled(groups: readonly GroupWords[], phrase: string, match = isBegun): number[] {
  const withAll = (wanted: readonly string[]) =>
    groups
      .filter(({ words }) => wanted.every(word => words.some(other => match(word, other))))
      .map(({ id }) => id)
  const said = wordsOf(phrase)
  const telling = said.filter(word => weightOf(word) === 1)
  const years = said.filter(isYear)
  const ofYear = years.length ? withAll([...telling, ...years]) : []
  return ofYear.length || !telling.length ? ofYear : withAll(telling)
}

/**
 * Finds the groups whose names contain all meaningful words of the phrase in full. Words of up to three letters never
 * match: they are more likely a country or an unfinished name.
 */
export const groupsNamed = (groups: readonly GroupWords[], phrase: string): number[] =>
  groupsCalled(groups, phrase, (word, other) => word.length > 3 && isSame(word, other))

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

/**
 * Finds the groups whose names contain all meaningful words of the phrase: "terror" finds "ES | TERROR". The first four
 * letters of a word are enough, because the user may still be typing.
 */
export function groupsCalled(groups: readonly GroupWords[], phrase: string, match = isBegun): number[] {
  const telling = wordsOf(phrase).filter(word => weightOf(word) === 1)
  if (!telling.length) return []
  const holds = ({ words }: GroupWords) => telling.every(word => words.some(other => match(word, other)))
  return groups.filter(holds).map(({ id }) => id)
}

/**
 * Finds the groups whose names contain all meaningful words of the phrase in full. Words of up to three letters never
 * match: they are more likely a country or an unfinished name.
 */
export const groupsNamed = (groups: readonly GroupWords[], phrase: string): number[] =>
  groupsCalled(groups, phrase, (word, other) => word.length > 3 && isSame(word, other))

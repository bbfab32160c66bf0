import { wordsOf } from '../titles/words'
import { weightOf } from './words'

export interface GroupWords {
  /** Whatever the group is known by. */
  id: number
  words: readonly string[]
}

const isBegun = (word: string, other: string) => other === word || (word.length > 3 && other.startsWith(word))

/**
 * The groups that hold all of these words in their names: "terror" is the group "ES | TERROR". Somebody who is still
 * typing may have only begun a word.
 */
export function groupsCalled(groups: readonly GroupWords[], phrase: string, match = isBegun): number[] {
  const telling = wordsOf(phrase).filter(word => weightOf(word) === 1)
  if (!telling.length) return []
  const holds = ({ words }: GroupWords) => telling.every(word => words.some(other => match(word, other)))
  return groups.filter(holds).map(({ id }) => id)
}

/** Those in whose names the words stand whole. Few letters are rather a country or the beginning of a name. */
export const groupsNamed = (groups: readonly GroupWords[], phrase: string): number[] =>
  groupsCalled(groups, phrase, (word, other) => word.length > 3 && other === word)

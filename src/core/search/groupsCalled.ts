import { wordsOf } from '../titles/words'
import { weightOf } from './words'

export interface GroupWords {
  /** Whatever the group is known by. */
  id: number
  words: readonly string[]
}

/** The groups that hold all of these words in their names: "terror" is the group "ES | TERROR". */
export function groupsCalled(groups: readonly GroupWords[], phrase: string): number[] {
  const telling = wordsOf(phrase).filter(word => weightOf(word) === 1)
  if (!telling.length) return []
  const holds = ({ words }: GroupWords) =>
    telling.every(word => words.some(other => other === word || (word.length > 3 && other.startsWith(word))))
  return groups.filter(holds).map(({ id }) => id)
}

import { weightOf } from '../../../core/search/words'
import { wordsOf } from '../../../core/titles/words'
import type { Connection } from '../connection'
import { numbersOf } from '../editions'

export interface GroupWords {
  id: number
  words: readonly string[]
}

/** The groups of an edition, which never change. */
export const groupsIn = (connection: Connection, edition: number): GroupWords[] =>
  connection
    .all<{ id: number; name: string }>(
      'SELECT id, name FROM StreamGroup WHERE id BETWEEN ? AND ? ORDER BY id',
      ...numbersOf(edition),
    )
    .map(({ id, name }) => ({ id, words: wordsOf(name) }))

/** The groups that hold all of these words in their names: "terror" is the group "ES | TERROR". */
export function groupsCalled(groups: readonly GroupWords[], phrase: string): number[] {
  const telling = wordsOf(phrase).filter(word => weightOf(word) === 1)
  if (!telling.length) return []
  const holds = ({ words }: GroupWords) =>
    telling.every(word => words.some(other => other === word || (word.length > 3 && other.startsWith(word))))
  return groups.filter(holds).map(({ id }) => id)
}

/** The first items of each. */
export function itemsOfGroupsCalled(
  connection: Connection,
  groups: readonly GroupWords[],
  phrase: string,
  limit: number,
): number[] {
  const sql = 'SELECT id FROM StreamItem INDEXED BY streamsOfGroup WHERE groupId = ? ORDER BY id LIMIT ?'
  return groupsCalled(groups, phrase).flatMap(group =>
    connection.all<{ id: number }>(sql, group, limit).map(({ id }) => id),
  )
}

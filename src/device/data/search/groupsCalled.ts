import { weightOf } from '../../../core/search/words'
import { wordsOf } from '../../../core/titles/words'
import type { Connection } from '../connection'
import { numbersOf } from '../editions'

/** The groups that hold all of these words in their names: "terror" is the group "ES | TERROR". */
export function groupsCalled(connection: Connection, edition: number, phrase: string): number[] {
  const telling = wordsOf(phrase).filter(word => weightOf(word) === 1)
  if (!telling.length) return []
  const holds = (group: string) => {
    const words = wordsOf(group)
    return telling.every(word =>
      words.some(other => other === word || (word.length > 3 && other.startsWith(word))),
    )
  }
  return connection
    .all<{ id: number; name: string }>(
      'SELECT id, name FROM StreamGroup WHERE id BETWEEN ? AND ? ORDER BY id',
      ...numbersOf(edition),
    )
    .filter(({ name }) => holds(name))
    .map(({ id }) => id)
}

/** The first items of each. */
export function itemsOfGroupsCalled(
  connection: Connection,
  edition: number,
  phrase: string,
  limit: number,
): number[] {
  const sql = 'SELECT id FROM StreamItem INDEXED BY streamsOfGroup WHERE groupId = ? ORDER BY id LIMIT ?'
  return groupsCalled(connection, edition, phrase).flatMap(group =>
    connection.all<{ id: number }>(sql, group, limit).map(({ id }) => id),
  )
}

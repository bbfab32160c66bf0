import { weightOf } from '../../../core/search/words'
import { wordsOf } from '../../../core/titles/words'
import type { Connection } from '../connection'
import { numbersOf } from '../editions'

/** The first items of each group that holds all of these words in its name: "terror" is the group "ES | TERROR". */
export function itemsOfGroupsCalled(
  connection: Connection,
  edition: number,
  phrase: string,
  limit: number,
): number[] {
  const telling = wordsOf(phrase).filter(word => weightOf(word) === 1)
  if (!telling.length) return []
  const holds = (group: string) => {
    const words = wordsOf(group)
    return telling.every(word =>
      words.some(other => other === word || (word.length > 3 && other.startsWith(word))),
    )
  }
  const sql = 'SELECT id FROM StreamItem INDEXED BY streamsOfGroup WHERE groupId = ? ORDER BY id LIMIT ?'
  return connection
    .all<{ id: number; name: string }>(
      'SELECT id, name FROM StreamGroup WHERE id BETWEEN ? AND ? ORDER BY id',
      ...numbersOf(edition),
    )
    .filter(({ name }) => holds(name))
    .flatMap(group => connection.all<{ id: number }>(sql, group.id, limit).map(({ id }) => id))
}

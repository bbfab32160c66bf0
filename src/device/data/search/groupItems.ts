import type { GroupWords } from '../../../core/search/groupsCalled'
import { wordsOf } from '../../../core/titles/words'
import type { Connection } from '../connection'
import { numbersOf } from '../editions'

/** The groups of an edition, which never change. */
export const groupsIn = (connection: Connection, edition: number): (GroupWords & { name: string })[] =>
  connection
    .all<{ id: number; name: string }>(
      'SELECT id, name FROM StreamGroup WHERE id BETWEEN ? AND ? ORDER BY id',
      ...numbersOf(edition),
    )
    .map(({ id, name }) => ({ id, name, words: wordsOf(name) }))

/** The first items of each of these groups. */
export function itemsOfGroups(connection: Connection, groups: readonly number[], limit: number): number[] {
  const sql = 'SELECT id FROM StreamItem INDEXED BY streamsOfGroup WHERE groupId = ? ORDER BY id LIMIT ?'
  return groups.flatMap(group => connection.all<{ id: number }>(sql, group, limit).map(({ id }) => id))
}

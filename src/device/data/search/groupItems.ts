import type { GroupWords } from '../../../core/search/groupsCalled'
import { wordsOf } from '../../../core/titles/words'
import type { Connection } from '../connection'
import { numbersOf } from '../editions'

const itemsPerPage = 100

/** The groups of an edition, in list order, with the words in their names. */
export const groupsIn = (connection: Connection, edition: number): (GroupWords & { name: string })[] =>
  connection
    .all<{ id: number; name: string }>(
      'SELECT id, name FROM StreamGroup WHERE id BETWEEN ? AND ? ORDER BY id',
      ...numbersOf(edition),
    )
    .map(({ id, name }) => ({ id, name, words: wordsOf(name) }))

/** Reads page by page: a group may hold half of a list, but usually only a few items are needed. */
export function* itemsOfGroup(connection: Connection, group: number): Iterable<number> {
  const sql =
    'SELECT id FROM StreamItem INDEXED BY streamsOfGroup WHERE groupId = ? AND id > ? ORDER BY id LIMIT ?'
  for (let after = 0; ; ) {
    const page = connection.all<{ id: number }>(sql, group, after, itemsPerPage)
    for (const { id } of page) yield id
    if (page.length < itemsPerPage) return
    after = page.at(-1)!.id
  }
}

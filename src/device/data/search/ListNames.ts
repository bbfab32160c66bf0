import type { GroupWords } from '../../../core/search/groupsCalled'
import type { Connection } from '../connection'
import { allCurrentEditions, numbersOf } from '../editions'
import { groupsIn } from './groupItems'
import { NameIndex, NameIndexBuilder } from './NameIndex'

const namesPerTurn = 2000

/** The names of all items and groups in an edition. */
export interface EditionNames {
  /** Id of the item with the first name; the others follow without gaps. */
  firstId: number
  index: NameIndex
  groups: GroupWords[]
  /** Index of the words in group names. */
  groupIndex: NameIndex
}

/** Keeps the names of all lists in memory. The names in an edition never change, so they are read once. */
export class ListNames {
  readonly #connection: Connection
  readonly #editions = new Map<number, Promise<EditionNames>>()

  constructor(connection: Connection) {
    this.#connection = connection
  }

  of(edition: number): Promise<EditionNames> {
    const known = this.#editions.get(edition)
    if (known) return known
    this.#forgetOld()
    const names = readNames(this.#connection, edition)
    this.#editions.set(edition, names)
    names.catch(() => this.#editions.delete(edition))
    return names
  }

  /** Call early to speed up the first search. */
  async prepare() {
    for (const edition of allCurrentEditions(this.#connection)) await this.of(edition)
  }

  #forgetOld() {
    const current = new Set(allCurrentEditions(this.#connection))
    for (const edition of this.#editions.keys()) if (!current.has(edition)) this.#editions.delete(edition)
  }
}

async function readNames(connection: Connection, edition: number): Promise<EditionNames> {
  const sql = `SELECT count(*) AS count, group_concat(replace(nameKey, char(10), ' '), char(10)) AS names
    FROM (SELECT id, nameKey FROM StreamItem INDEXED BY searchStreams
      WHERE id BETWEEN ? AND ? ORDER BY id LIMIT ${namesPerTurn})`
  const builder = new NameIndexBuilder()
  const [firstId, last] = numbersOf(edition)
  // The items of an edition are numbered without gaps.
  for (let next = firstId; ; ) {
    const { count, names } = connection.get<{ count: number; names: string }>(sql, next, last)!
    if (!count) {
      const groups = groupsIn(connection, edition)
      const groupNames = new NameIndexBuilder()
      groupNames.add(groups.map(({ words }) => words.join(' ')).join('\n'))
      const groupIndex = new NameIndex(groupNames)
      return { firstId, index: new NameIndex(builder), groups, groupIndex }
    }
    builder.add(names)
    next += count
    await new Promise(setImmediate)
  }
}

import type { StreamItem, StreamType } from '../../core/catalog'
import type { Connection } from './connection'
import { numbersOf } from './editions'
import { groupKey, insertStream, streamValues, typeNumber } from './streamRows'

/** Items ready to be stored, with their new groups. */
export interface PreparedItems {
  groups: [id: number, editionId: number, name: string, key: string][]
  rows: unknown[][]
}

/** Gives the items and groups of a new edition their ids, and prepares the rows to store. */
export class EditionWriter {
  readonly id: number
  readonly #groups = new Map<string, number>()
  #nextItem: number
  #nextGroup: number

  /** Call inside a write transaction. */
  constructor(connection: Connection, providerId: number, type: StreamType) {
    const sql = `INSERT INTO Edition (providerId, type, state) VALUES (?, ?, 'written')`
    this.id = Number(connection.run(sql, providerId, typeNumber(type)).lastInsertRowid)
    const [first] = numbersOf(this.id)
    this.#nextItem = first
    this.#nextGroup = first
  }

  prepare(item: StreamItem, into: PreparedItems) {
    const key = groupKey(item.categoryName)
    let group = this.#groups.get(key)
    if (group === undefined) {
      group = this.#nextGroup++
      this.#groups.set(key, group)
      into.groups.push([group, this.id, item.categoryName.trim(), key])
    }
    into.rows.push(streamValues(item, this.#nextItem++, group))
  }
}

/** Call inside a write transaction. */
export function storePrepared(connection: Connection, { groups, rows }: PreparedItems) {
  const insertGroup = connection.statement(
    'INSERT INTO StreamGroup (id, editionId, name, key) VALUES (?, ?, ?, ?)',
  )
  for (const group of groups) insertGroup.run(group)
  const insert = connection.statement(insertStream)
  for (const row of rows) insert.run(row)
}

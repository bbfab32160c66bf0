import Database from 'better-sqlite3'
import type { StreamItem } from '../src/core/catalog'

/** The minimal way to store a list, for comparison: inserts it into a table without indexes, in one transaction. */
export function plainInsert(file: string, items: StreamItem[]) {
  const db = new Database(file)
  db.pragma('journal_mode = WAL')
  db.pragma('synchronous = NORMAL')
  const columns = Object.keys(items[0]!).filter(column => column !== 'id') as (keyof StreamItem)[]
  db.exec(`CREATE TABLE StreamItem (id INTEGER PRIMARY KEY, ${columns.join(', ')})`)
  const insert = db.prepare(
    `INSERT INTO StreamItem (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
  )
  const plain = (value: StreamItem[keyof StreamItem]) => (typeof value === 'boolean' ? Number(value) : value)
  db.transaction(() => {
    for (const item of items) insert.run(columns.map(column => plain(item[column])))
  })()
  db.close()
}

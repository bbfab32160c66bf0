import type Database from 'better-sqlite3'
import { log } from './log'
import { isCorruptStoreError } from './storeErrors'

/** The small tables to check and repair. Items aren't included, because a list can be imported again. */
const savedByUse = ['WatchHistory', 'MissingFavorite', 'FavoriteMoves', 'CategoryItem']

/**
 * Rebuilds the tables in `savedByUse` if they are damaged, with every row that can still be read. Otherwise, a single
 * damaged page in them would make all later saves and imports fail. Call this before anything else uses the store.
 */
export function mendTables(db: Database.Database) {
  for (const table of savedByUse) {
    if (isSound(db, table)) continue
    const rows = readableRows(db, table)
    try {
      makeAnew(db, table, rows)
      log(`${table} was damaged, recovered ${rows.length} rows`)
    } catch (error) {
      // Doesn't throw, because then the whole store would be replaced, although its lists are intact.
      if (!isCorruptStoreError(error)) throw error
      log(`${table} could not be repaired: ${error}`)
    }
  }
}

/** Checks the table and its indexes. */
const isSound = (db: Database.Database, table: string) =>
  db.pragma(`integrity_check(${table})`, { simple: true }) === 'ok'

/** Returns all rows that can be read. If a page is damaged, reads up to it from both ends. */
function readableRows(db: Database.Database, table: string): unknown[] {
  const rows: unknown[] = []
  for (const isReverse of [0, 1]) {
    db.pragma(`reverse_unordered_selects = ${isReverse}`)
    try {
      for (const row of db.prepare(`SELECT * FROM ${table} NOT INDEXED`).raw().iterate()) rows.push(row)
      break
    } catch (error) {
      // A disk error doesn't mean that the data is damaged.
      if (!isCorruptStoreError(error)) throw error
    }
  }
  db.pragma('reverse_unordered_selects = 0')
  return rows
}

/**
 * Creates the table again with these rows. A damaged table can't be dropped, so it is only removed from the schema,
 * which wastes a few pages.
 */
function makeAnew(db: Database.Database, table: string, rows: unknown[]) {
  const definitions = db
    .prepare(`SELECT sql FROM sqlite_schema WHERE tbl_name = ? AND sql IS NOT NULL ORDER BY type = 'index'`)
    .pluck()
    .all(table) as string[]
  db.unsafeMode(true)
  try {
    db.transaction(() => {
      db.pragma('writable_schema = ON')
      db.prepare('DELETE FROM sqlite_schema WHERE tbl_name = ?').run(table)
      db.pragma('writable_schema = RESET')
      for (const definition of definitions) db.exec(definition)
      const columns = db.pragma(`table_info(${table})`) as unknown[]
      const insert = db.prepare(`INSERT OR IGNORE INTO ${table} VALUES (${columns.map(() => '?').join()})`)
      for (const row of rows) insert.run(row)
    }).immediate()
  } finally {
    db.pragma('writable_schema = OFF')
    db.unsafeMode(false)
  }
}

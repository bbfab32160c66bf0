import type Database from 'better-sqlite3'
import { log } from './log'
import { isCorruptStoreError } from './storeErrors'

/** Small, and written all the time. Items are not among them: a list can be loaded again. */
const savedByUse = ['WatchHistory', 'MissingFavorite', 'FavoriteMoves', 'CategoryItem']

/**
 * One damaged page in these tables would refuse whatever is saved from now on, and each import, which follows what it
 * finds there. They are made anew with all that can still be read. Nobody else may use the store yet.
 */
export function mendTables(db: Database.Database) {
  for (const table of savedByUse) {
    if (isSound(db, table)) continue
    const rows = readableRows(db, table)
    try {
      makeAnew(db, table, rows)
      log(`${table} was damaged; ${rows.length} rows of it could be read`)
    } catch (error) {
      // Who opens the store would take it for lost, and the lists in it are not.
      if (!isCorruptStoreError(error)) throw error
      log(`${table} stays damaged: ${error}`)
    }
  }
}

/** With its indexes. */
const isSound = (db: Database.Database, table: string) =>
  db.pragma(`integrity_check(${table})`, { simple: true }) === 'ok'

/** Where a page is damaged, from both ends up to it. */
function readableRows(db: Database.Database, table: string): unknown[] {
  const rows: unknown[] = []
  for (const isReverse of [0, 1]) {
    db.pragma(`reverse_unordered_selects = ${isReverse}`)
    try {
      for (const row of db.prepare(`SELECT * FROM ${table} NOT INDEXED`).raw().iterate()) rows.push(row)
      break
    } catch (error) {
      // A disk that fails says nothing about what is stored.
      if (!isCorruptStoreError(error)) throw error
    }
  }
  db.pragma('reverse_unordered_selects = 0')
  return rows
}

/** What is damaged can't be dropped either: the store forgets it, and a few pages with it. */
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

import Database from 'better-sqlite3'
import { log } from './log'
import { upgradeSchema } from './schema'
import { isCorruptStoreError } from './storeErrors'

/** The small tables to check and repair. Items aren't included, because a list can be imported again. */
const savedByUse = ['WatchHistory', 'MissingFavorite', 'FavoriteMoves', 'CategoryItem']

/**
 * Rebuilds the damaged tables in `savedByUse` from every row that can still be read: a single damaged page in them
 * would make all later saves and imports fail. Call this before anything else uses the store.
 */
export function mendTables(db: Database.Database) {
  const damaged = savedByUse
    .filter(table => !isSound(db, table))
    .map(table => ({ table, rows: isThere(db, table) ? readableRows(db, table) : [] }))
  if (!damaged.length) return
  const makeAllAnew = () => {
    for (const { table, rows } of damaged) makeAnew(db, table, rows)
  }
  try {
    makeAllAnew()
  } catch (error) {
    if (!isCorruptStoreError(error)) throw error
    log(`free pages of the store are damaged, too, so it is rewritten: ${error}`)
    // `VACUUM` only copies the pages in use. If any of those is damaged, it fails, and so does this function: without
    // these tables, no list could ever be imported again, so the store has to be replaced.
    for (const { table } of damaged) removeTable(db, table)
    db.exec('VACUUM')
    makeAllAnew()
  }
  for (const { table, rows } of damaged) log(`${table} was damaged, recovered ${rows.length} rows`)
}

/** Whether the table exists. It may be missing if the player was killed while repairing it. */
const isThere = (db: Database.Database, table: string) =>
  db.prepare('SELECT 1 FROM sqlite_schema WHERE name = ?').get(table) !== undefined

/** Checks the table and its indexes. */
const isSound = (db: Database.Database, table: string) =>
  isThere(db, table) && db.pragma(`integrity_check(${table})`, { simple: true }) === 'ok'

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

/** Creates the table again, with these rows. */
function makeAnew(db: Database.Database, table: string, rows: unknown[]) {
  const definitions = definitionsOf(table)
  db.transaction(() => {
    removeTable(db, table)
    for (const definition of definitions) db.exec(definition)
    const columns = db.pragma(`table_info(${table})`) as unknown[]
    const insert = db.prepare(`INSERT OR IGNORE INTO ${table} VALUES (${columns.map(() => '?').join()})`)
    for (const row of rows) insert.run(row)
  }).immediate()
}

/** Removes the table from the schema, which wastes a few pages: a damaged table can't be dropped. */
function removeTable(db: Database.Database, table: string) {
  db.unsafeMode(true)
  try {
    db.pragma('writable_schema = ON')
    db.prepare('DELETE FROM sqlite_schema WHERE tbl_name = ?').run(table)
    db.pragma('writable_schema = RESET')
  } finally {
    db.pragma('writable_schema = OFF')
    db.unsafeMode(false)
  }
}

/** The statements that create the table and its indexes in a new store. */
function definitionsOf(table: string): string[] {
  const empty = new Database(':memory:')
  try {
    upgradeSchema(empty)
    return empty
      .prepare(`SELECT sql FROM sqlite_schema WHERE tbl_name = ? AND sql IS NOT NULL ORDER BY type = 'index'`)
      .pluck()
      .all(table) as string[]
  } finally {
    empty.close()
  }
}

import { dirname } from 'node:path'
import Database from 'better-sqlite3'
import { type Clock, sleep, systemClock } from '../../core/clock'
import { freeBytesIn } from '../platform/files'
import { upgradeSchema } from './schema'
import { isStoragePressureError, isTryAgainError } from './storeErrors'

const mebibyte = 1024 * 1024
const pageSize = 8192
/**
 * Pause between attempts to start a write transaction: short enough to get a turn between the transactions of a large
 * import.
 */
const writeRetryMs = 3
const writePatienceMs = 30_000
const pressureTries = 8
const pressureWaitMs = 80

export interface ConnectionOptions {
  file: string
  /** Limit for current data. While a list is being re-imported, the file may grow to twice this size. */
  maxSizeMiB: number
  /** TV devices have little memory, so they use a smaller cache and write in smaller batches. */
  isTvDevice: boolean
  clock?: Clock
  freeBytes?: (file: string) => number
}

/** What a thread needs to open the store. */
export interface StoreOptions extends ConnectionOptions {
  /** Folder for files that belong to the store, such as cached group names. */
  documents: string
}

/** A thread's connection to the store. Readers never wait; writers take turns. */
export class Connection {
  readonly db: Database.Database
  readonly isTvDevice: boolean
  readonly clock: Clock
  readonly file: string
  readonly limitBytes: number
  readonly freeBytes: (file: string) => number
  readonly #statements = new Map<string, Database.Statement<unknown[]>>()

  constructor(options: ConnectionOptions) {
    const {
      file,
      maxSizeMiB,
      isTvDevice,
      clock = systemClock,
      freeBytes = file => freeBytesIn(dirname(file)),
    } = options
    this.isTvDevice = isTvDevice
    this.clock = clock
    this.file = file
    this.limitBytes = maxSizeMiB * mebibyte
    this.freeBytes = freeBytes
    this.db = new Database(file)
    try {
      this.db.pragma(`page_size = ${pageSize}`)
      this.db.pragma('journal_mode = WAL')
      this.db.pragma('synchronous = NORMAL')
      const storedPageSize = this.db.pragma('page_size', { simple: true }) as number
      this.db.pragma(`max_page_count = ${Math.floor((2 * this.limitBytes) / storedPageSize)}`)
      this.db.pragma(`cache_size = ${isTvDevice ? -8000 : -32000}`)
      this.db.pragma('temp_store = MEMORY')
      // Waits for 10,000 pages before a checkpoint: more frequent checkpoints cost more in total.
      this.db.pragma('wal_autocheckpoint = 10000')
      this.db.pragma(`journal_size_limit = ${64 * mebibyte}`)
      upgradeSchema(this.db)
    } catch (error) {
      this.db.close()
      throw error
    }
  }

  /** Prepares each statement once, so pass values as parameters instead of writing them into the SQL. */
  statement(sql: string): Database.Statement<unknown[]> {
    let statement = this.#statements.get(sql)
    if (!statement) {
      statement = this.db.prepare(sql)
      this.#statements.set(sql, statement)
    }
    return statement
  }

  all<Row>(sql: string, ...values: unknown[]): Row[] {
    return this.statement(sql).all(...values) as Row[]
  }

  get<Row>(sql: string, ...values: unknown[]): Row | undefined {
    return this.statement(sql).get(...values) as Row | undefined
  }

  run(sql: string, ...values: unknown[]): Database.RunResult {
    return this.statement(sql).run(...values)
  }

  /**
   * Runs the action in one write transaction: either all of its changes are stored, or none. While another thread is
   * writing, this thread keeps answering reads.
   */
  async writeTxn<T>(action: () => T): Promise<T> {
    const patienceEnds = this.clock.now() + writePatienceMs
    while (!this.#beginWrite(patienceEnds)) await sleep(this.clock, writeRetryMs)
    // No `await` until the end: other writes in this thread would end up in the same transaction.
    try {
      const result = action()
      this.db.exec('COMMIT')
      return result
    } finally {
      if (this.db.inTransaction) this.db.exec('ROLLBACK')
    }
  }

  /**
   * Runs a write transaction. If the store is locked or full, or there is too little memory, retries it a few times
   * with growing pauses.
   */
  async writePatiently<T>(action: () => T): Promise<T> {
    for (let attempt = 1; ; attempt++) {
      try {
        return await this.writeTxn(action)
      } catch (error) {
        if (!isStoragePressureError(error) || attempt === pressureTries) throw error
        await sleep(this.clock, pressureWaitMs * attempt)
      }
    }
  }

  close() {
    this.db.close()
  }

  #beginWrite(patienceEnds: number) {
    this.db.pragma('busy_timeout = 0')
    try {
      this.db.exec('BEGIN IMMEDIATE')
      return true
    } catch (error) {
      if (!isTryAgainError(error) || this.clock.now() >= patienceEnds) throw error
      return false
    } finally {
      this.db.pragma('busy_timeout = 5000')
    }
  }
}

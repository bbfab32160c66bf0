import type { StreamItem } from '../../core/catalog'
import { readItem } from '../../core/titles/copies'
import { type KnownTitle, possibleTitles, titleKeys } from '../../core/titles/sameTitle'
import type { Connection } from './connection'
import { numbersOf } from './editions'
import { deleteTitleKeys } from './retiredStreams'
import { textHash } from './streamRows'

/** An edition's items have numbers up to 2 ** 24: hash and number of an item fit into one exact number. */
const itemNumbers = 2 ** 24
/** Grows when names are read differently: lists that were stored under an older one get their keys anew. */
const currentVersion = 3

const keysPerTurn = 10_000
const itemsPerTurn = 2000
/** Playlists hold each episode of a series as one. */
const mostPerKey = 300

type TitledItem = Pick<StreamItem, 'name' | 'additionalInfoJson'>

/** Few keys share a number, so the table is small and still finds the title. */
export const keyHash = (key: string): number => textHash(key) >>> 3

/**
 * The keys under which an edition's films or series are found. They are stored once all are known, in their order:
 * so an import only ever adds to the end of the table.
 */
export class TitleKeys {
  readonly #edition: number
  readonly #firstItem: number
  #entries = new Float64Array(1024)
  #count = 0
  /** By the number of the item; none where it isn't sure. */
  readonly #years: (number | null)[] = []

  constructor(edition: number) {
    this.#edition = edition
    this.#firstItem = numbersOf(edition)[0]
  }

  add(id: number, item: TitledItem) {
    const reading = readItem(item)
    const number = id - this.#firstItem
    this.#years[number] = reading.titleWithYear ? null : (reading.year ?? null)
    for (const key of titleKeys(possibleTitles(reading))) {
      if (this.#count === this.#entries.length) {
        const larger = new Float64Array(2 * this.#count)
        larger.set(this.#entries)
        this.#entries = larger
      }
      this.#entries[this.#count++] = keyHash(key) * itemNumbers + number
    }
  }

  /** `write` runs one transaction. */
  async store(connection: Connection, write: (action: () => void) => Promise<void>) {
    const entries = this.#entries.subarray(0, this.#count).sort()
    for (let start = 0; start < entries.length; start += keysPerTurn) {
      await write(() => {
        // Two keys of an item may share their number.
        const insert = connection.statement(
          'INSERT OR IGNORE INTO TitleKey (editionId, keyHash, itemNumber, year) VALUES (?, ?, ?, ?)',
        )
        for (const entry of entries.subarray(start, start + keysPerTurn)) {
          const number = entry % itemNumbers
          insert.run(this.#edition, Math.floor(entry / itemNumbers), number, this.#years[number])
        }
      })
      await new Promise(setImmediate)
    }
    const sql = 'UPDATE Edition SET titleKeyVersion = ? WHERE id = ?'
    await write(() => connection.run(sql, currentVersion, this.#edition))
  }
}

export function hasTitleKeys(connection: Connection, edition: number): boolean {
  const sql = 'SELECT titleKeyVersion = ? AS isCurrent FROM Edition WHERE id = ?'
  return !!connection.get<{ isCurrent: number }>(sql, currentVersion, edition)?.isCurrent
}

/** For lists that were stored before names were read like this. */
export async function renewTitleKeys(connection: Connection, edition: number) {
  const keys = new TitleKeys(edition)
  const sql =
    'SELECT id, name, additionalInfoJson FROM StreamItem WHERE id BETWEEN ? AND ? ORDER BY id LIMIT ?'
  for (let [next, last] = numbersOf(edition); ; ) {
    const page = connection.all<TitledItem & { id: number }>(sql, next, last, itemsPerTurn)
    if (!page.length) break
    for (const item of page) keys.add(item.id, item)
    next = page.at(-1)!.id + 1
    await new Promise(setImmediate)
  }
  await deleteTitleKeys(connection, edition)
  await keys.store(connection, action => connection.writeTxn(action))
  // A new import may have taken its place meanwhile.
  if (!hasTitleKeys(connection, edition)) await deleteTitleKeys(connection, edition)
}

/** The items that may mean a title: those under one of its keys that are not known to be of another year. */
export function itemsThatMayMean(
  connection: Connection,
  edition: number,
  { names, year }: KnownTitle,
  most: number,
): number[] {
  const [first] = numbersOf(edition)
  const sql = `SELECT itemNumber FROM TitleKey
    WHERE editionId = ? AND keyHash = ? AND ifnull(abs(year - ?) <= 1, 1) LIMIT ?`
  const found = titleKeys(names).flatMap(key =>
    connection.all<{ itemNumber: number }>(
      sql,
      edition,
      keyHash(key),
      year ?? null,
      Math.max(most, mostPerKey),
    ),
  )
  return [...new Set(found.map(({ itemNumber }) => first + itemNumber))]
}

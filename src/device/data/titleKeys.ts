import type { StreamItem } from '../../core/catalog'
import { readItem } from '../../core/titles/copies'
import { type KnownTitle, possibleTitles, titleKeys } from '../../core/titles/sameTitle'
import type { Connection } from './connection'
import { isCurrent, numbersOf } from './editions'
import { deleteTitleKeys } from './retiredStreams'
import { textHash } from './streamRows'

/** A key's hash times this, plus an item's number, is one exact number: an edition has at most 2 ** 24 items. */
const itemNumbers = 2 ** 24
/** Increase this when names are read differently: lists stored with an older version then get new keys. */
const currentVersion = 5

const itemsAtOnce = 2000
const keysPerTurn = 5000
/** Pause after each write, so that other writers get their turn: they retry every few milliseconds. */
const restMs = 5
/**
 * Maximum number of items to read per key, unless a lookup wants even more copies. High because playlists contain each
 * episode of a series as a separate item.
 */
const mostPerKey = 300

type TitledItem = Pick<StreamItem, 'name' | 'additionalInfoJson'>

/** Hash of a title's key. Hashes keep the table small, and few keys share one. */
const keyHash = (key: string): number => textHash(key) >>> 3

export function hasTitleKeys(connection: Connection, edition: number): boolean {
  const sql = 'SELECT titleKeyVersion = ? AS isCurrent FROM Edition WHERE id = ?'
  return !!connection.get<{ isCurrent: number }>(sql, currentVersion, edition)?.isCurrent
}

/**
 * Reads the names in a current edition, and stores the keys for finding its films or series. Stops early if another
 * import or a deletion retires the edition.
 */
export async function makeTitleKeys(connection: Connection, edition: number) {
  const keys = readKeys(connection, edition)
  // Deletes keys left over from an older version or from an interrupted run.
  await deleteTitleKeys(connection, edition)
  const entries = keys.inOrder()
  for (let start = 0; start < entries.length; start += keysPerTurn) {
    const isShown = await writeIfShown(connection, edition, () => {
      // `OR IGNORE`, because two keys of an item may have the same hash.
      const insert = connection.statement(
        'INSERT OR IGNORE INTO TitleKey (editionId, keyHash, itemNumber, year) VALUES (?, ?, ?, ?)',
      )
      for (const entry of entries.subarray(start, start + keysPerTurn)) {
        const number = entry % itemNumbers
        insert.run(edition, Math.floor(entry / itemNumbers), number, keys.years[number])
      }
    })
    if (!isShown) return
    await new Promise(resolve => setTimeout(resolve, restMs))
  }
  const sql = 'UPDATE Edition SET titleKeyVersion = ? WHERE id = ?'
  await writeIfShown(connection, edition, () => connection.run(sql, currentVersion, edition))
}

/**
 * Runs the action only if the edition is still current, and returns whether it is: keys written after a retired edition
 * has been deleted would stay for good.
 */
function writeIfShown(connection: Connection, edition: number, action: () => void): Promise<boolean> {
  return connection.writePatiently(() => {
    const isShown = isCurrent(connection, edition)
    if (isShown) action()
    return isShown
  })
}

function readKeys(connection: Connection, edition: number): EditionKeys {
  const sql =
    'SELECT id, name, additionalInfoJson FROM StreamItem WHERE id BETWEEN ? AND ? ORDER BY id LIMIT ?'
  const keys = new EditionKeys()
  const [first, last] = numbersOf(edition)
  for (let next = first; ; ) {
    const items = connection.all<TitledItem & { id: number }>(sql, next, last, itemsAtOnce)
    if (!items.length) return keys
    for (const item of items) keys.add(item.id - first, item)
    next = items.at(-1)!.id + 1
  }
}

class EditionKeys {
  /** By item number; null if the year is uncertain. */
  readonly years: (number | null)[] = []
  readonly #entries: number[] = []

  add(number: number, item: TitledItem) {
    const reading = readItem(item)
    this.years[number] = reading.titleWithYear ? null : (reading.year ?? null)
    for (const key of titleKeys(possibleTitles(reading)))
      this.#entries.push(keyHash(key) * itemNumbers + number)
  }

  /** In the table's order, so that each insert appends at the end. */
  inOrder(): Float64Array {
    return Float64Array.from(this.#entries).sort()
  }
}

/**
 * The items that may be copies of a title: those that share one of its keys, except those whose year differs by more
 * than one.
 */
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

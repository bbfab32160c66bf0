import { placeInAccount } from '../../core/addresses/accounts'
import type { StreamItem } from '../../core/catalog'
import type { Connection } from './connection'
import { currentEditions, numbersOf } from './editions'

interface Known {
  addresses: Set<string>
  isFavorite: boolean
}

/**
 * What the user has with an item follows it to its new address: providers move to another server, and a film becomes
 * another file.
 */
export class FollowedItems {
  readonly #connection: Connection
  readonly #providerId: number
  readonly #hasMoved: boolean
  /** What favourites and history know, by a name that outlives its address. */
  readonly #known = new Map<string, Known>()
  readonly #moves: { from: string; to: string }[] = []

  /** Without a move, what has the same place on another server is something else. */
  constructor(connection: Connection, providerId: number, hasMoved: boolean) {
    this.#connection = connection
    this.#providerId = providerId
    this.#hasMoved = hasMoved
    const watched = connection.all<{ address: string }>(
      'SELECT DISTINCT streamId AS address FROM WatchHistory WHERE providerId = ?',
      providerId,
    )
    for (const { address } of watched) this.#know(address)
    for (const address of favoriteAddresses(connection, providerId)) this.#know(address).isFavorite = true
  }

  #know(address: string): Known {
    const name = this.#nameOf(address)
    const known = this.#known.get(name) ?? { addresses: new Set(), isFavorite: false }
    this.#known.set(name, known)
    known.addresses.add(address)
    return known
  }

  #nameOf(address: string): string {
    const place = placeInAccount(address)
    if (!place) return address
    return this.#hasMoved ? place : address.slice(0, address.indexOf(place)) + place
  }

  /** Before a new item is stored. */
  meet(item: StreamItem) {
    const known = this.#known.size > 0 && this.#known.get(this.#nameOf(item.url))
    if (!known) return
    item.isFavorite ||= known.isFavorite
    for (const from of known.addresses) if (from !== item.url) this.#moves.push({ from, to: item.url })
  }

  /** Inside the transaction that shows the new items. */
  follow() {
    const sql = 'UPDATE OR IGNORE WatchHistory SET streamId = ? WHERE providerId = ? AND streamId = ?'
    for (const { from, to } of this.#moves) this.#connection.run(sql, to, this.#providerId, from)
  }
}

export function favoriteAddresses(connection: Connection, providerId: number): string[] {
  const sql = 'SELECT url FROM StreamItem WHERE isFavorite = 1 AND id BETWEEN ? AND ?'
  return currentEditions(connection, providerId).flatMap(edition =>
    connection.all<{ url: string }>(sql, ...numbersOf(edition)).map(row => row.url.trim()),
  )
}

import { placeInAccount } from '../../core/addresses/accounts'
import type { StreamItem } from '../../core/catalog'
import type { Connection } from './connection'
import { currentEditions, numbersOf } from './editions'

type Titled = Pick<StreamItem, 'url' | 'name'>

interface Known {
  addresses: Set<string>
  isFavorite: boolean
  /** The new items have it. */
  isPresent: boolean
}

/**
 * What the user has with an item follows it to its new address: providers move to another server, and a film becomes
 * another file. That it may have been missing in between, as from the list of an account that had ended, costs nothing.
 */
export class FollowedItems {
  readonly #connection: Connection
  readonly #providerId: number
  readonly #hasMoved: boolean
  /** What favourites and history know, by a name that outlives its address. */
  readonly #known = new Map<string, Known>()
  /** The same by place and title: who moves may get another account, too. */
  readonly #titled = new Map<string, Known>()
  /** Where the user has something and the new items are: nothing moves away from there. */
  readonly #present = new Set<string>()
  readonly #moves: { from: string; to: string }[] = []

  /** Without a move, what has the same place on another server is something else, unless it has the same title. */
  constructor(connection: Connection, providerId: number, hasMoved: boolean) {
    this.#connection = connection
    this.#providerId = providerId
    this.#hasMoved = hasMoved
    const watched = connection.all<Titled>(
      'SELECT DISTINCT streamId AS url, name FROM WatchHistory WHERE providerId = ?',
      providerId,
    )
    for (const item of watched) this.#know(item)
    const missing = connection.all<Titled>(
      'SELECT url, name FROM MissingFavorite WHERE providerId = ?',
      providerId,
    )
    const marked = favorites(connection, currentEditions(connection, providerId))
    for (const item of [...missing, ...marked]) this.#know(item).isFavorite = true
  }

  #know(item: Titled): Known {
    const address = item.url
    const name = this.#nameOf(address)
    const known = this.#known.get(name) ?? { addresses: new Set(), isFavorite: false, isPresent: false }
    this.#known.set(name, known)
    this.#titled.set(titledPlace(item), known)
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
    if (this.#known.size === 0) return
    const known = this.#known.get(this.#nameOf(item.url)) ?? this.#titled.get(titledPlace(item))
    if (!known) return
    known.isPresent = true
    this.#present.add(item.url)
    item.isFavorite ||= known.isFavorite
    for (const from of known.addresses) if (from !== item.url) this.#moves.push({ from, to: item.url })
  }

  /** Inside the transaction that shows the new items in the place of the old editions. */
  follow(old: readonly number[]) {
    this.#keepMissing(old)
    const sql = 'UPDATE OR IGNORE WatchHistory SET streamId = ? WHERE providerId = ? AND streamId = ?'
    for (const { from, to } of this.#moves) {
      if (!this.#present.has(from)) this.#connection.run(sql, to, this.#providerId, from)
    }
  }

  #keepMissing(old: readonly number[]) {
    const keep = 'INSERT OR REPLACE INTO MissingFavorite (providerId, url, name) VALUES (?, ?, ?)'
    for (const item of favorites(this.#connection, old)) {
      if (!this.#know(item).isPresent) this.#connection.run(keep, this.#providerId, item.url, item.name)
    }
    const forget = 'DELETE FROM MissingFavorite WHERE providerId = ? AND url = ?'
    for (const { addresses, isPresent } of this.#known.values()) {
      if (isPresent) for (const address of addresses) this.#connection.run(forget, this.#providerId, address)
    }
  }
}

const titledPlace = ({ url, name }: Titled) => `${placeInAccount(url) ?? url} ${name.trim()}`

function favorites(connection: Connection, editions: readonly number[]): Titled[] {
  const sql = 'SELECT url, name FROM StreamItem WHERE isFavorite = 1 AND id BETWEEN ? AND ?'
  return editions.flatMap(edition =>
    connection.all<Titled>(sql, ...numbersOf(edition)).map(item => ({ ...item, url: item.url.trim() })),
  )
}

export const favoriteAddresses = (connection: Connection, providerId: number): string[] =>
  favorites(connection, currentEditions(connection, providerId)).map(({ url }) => url)

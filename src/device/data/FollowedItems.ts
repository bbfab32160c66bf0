import { placeInAccount } from '../../core/addresses/accounts'
import {
  type ListedItem,
  type RememberedItem,
  RenewedList,
  type StreamItem,
  type StreamType,
} from '../../core/catalog'
import type { Connection } from './connection'
import { numbersOf } from './editions'
import { moveFavorites, rememberedFavorites } from './favorites'
import { listedItems, nameKey, textHash } from './streamRows'
import { moveWatched, watchedItems } from './watchHistory'

/** Who keeps something of items outside of the store, as the downloads do, and has to know where these are. */
export interface ItemKeeper {
  itemsOf(providerId: number): Promise<RememberedItem[]>
  follow(providerId: number, moves: readonly ItemMove[]): Promise<void>
}

export interface ItemMove {
  from: RememberedItem
  to: Pick<StreamItem, 'url' | 'name'>
}

interface Renewal {
  types: readonly StreamType[]
  /** To another server than the one that the stored items came from. */
  hasMoved: boolean
}

/**
 * What the user has with an item follows it into the new list, as `RenewedList` decides. That it may be missing for a
 * time, as from the list of an account that has ended, costs nothing.
 */
export class FollowedItems {
  readonly #connection: Connection
  readonly #providerId: number
  readonly #renewal: Renewal
  /** Of everything that arrives just so much that it is found by its name and its place. */
  readonly #ids: number[] = []
  readonly #names: number[] = []
  readonly #places: number[] = []

  constructor(connection: Connection, providerId: number, renewal: Renewal) {
    this.#connection = connection
    this.#providerId = providerId
    this.#renewal = renewal
  }

  meet({ id, name, url }: StreamItem) {
    this.#ids.push(id)
    this.#names.push(textHash(name.trim()))
    this.#places.push(placeHash(url))
  }

  /** Inside the transaction that shows the new items in the place of the old editions. Answers where the others are. */
  follow(old: readonly number[], others: readonly RememberedItem[]): ItemMove[] {
    const { types, hasMoved } = this.#renewal
    const isRenewed = ({ type }: RememberedItem) => type === undefined || types.includes(type)
    const favorites = rememberedFavorites(this.#connection, this.#providerId, old).filter(isRenewed)
    const watched = watchedItems(this.#connection, this.#providerId).filter(isRenewed)
    const kept = others.filter(isRenewed)
    const remembered = [...favorites, ...watched, ...kept]
    const now = this.#arrivedLike(remembered)
    const before = () => this.#listedBefore(old, [...remembered, ...now])
    const list = new RenewedList({ now, before, hasMoved })
    const follow = (items: readonly RememberedItem[]) => items.map(from => ({ from, to: list.follow(from) }))
    moveFavorites(this.#connection, this.#providerId, follow(favorites))
    moveWatched(this.#connection, this.#providerId, follow(watched))
    return follow(kept).map(({ from, to: { url, name } }) => ({ from, to: { url, name } }))
  }

  #arrivedLike(remembered: readonly RememberedItem[]) {
    const names = new Set(remembered.map(({ name }) => textHash(name.trim())))
    const places = new Set(remembered.map(({ url }) => placeHash(url)))
    const isLikeOne = (_: number, i: number) => names.has(this.#names[i]!) || places.has(this.#places[i]!)
    const ids = JSON.stringify(this.#ids.filter(isLikeOne))
    return listedItems(this.#connection, 'StreamItem.id IN (SELECT value FROM json_each(?))', ids)
  }

  #listedBefore(editions: readonly number[], called: readonly Pick<ListedItem, 'name'>[]) {
    const names = JSON.stringify([...new Set(called.map(({ name }) => nameKey(name)))])
    const condition = `StreamItem.id IN (
      SELECT id FROM StreamItem INDEXED BY searchStreams
      WHERE id BETWEEN ? AND ? AND nameKey IN (SELECT value FROM json_each(?)))`
    return editions.flatMap(edition => listedItems(this.#connection, condition, ...numbersOf(edition), names))
  }
}

const placeHash = (url: string) => textHash(placeInAccount(url.trim()) ?? url.trim())

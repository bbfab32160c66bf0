import { placeInList } from '../../core/addresses/accounts'
import {
  type ListedItem,
  type RememberedItem,
  RenewedList,
  type StreamItem,
  type StreamType,
} from '../../core/catalog'
import { movedGroups } from '../../core/groups/movedGroups'
import type { Connection } from './connection'
import { currentEdition, currentEditions, isShown, numbersOf } from './editions'
import { moveFavorites, rememberedFavorites } from './favorites'
import { typesOfGroups } from './groups'
import { listedItems, nameKey } from './streamRows'
import { getStreamById, streamsWithAddresses } from './streams'
import { moveWatched, watchedItems } from './watchHistory'

/**
 * Something that keeps its own data about catalog items outside the database, such as the downloads. It has to be told
 * when the items' addresses change.
 */
export interface ItemKeeper {
  itemsOf(providerId: number): Promise<RememberedItem[]>
  follow(providerId: number, moves: readonly ItemMove[]): Promise<void>
}

export interface ItemMove {
  from: RememberedItem
  to: Pick<StreamItem, 'url' | 'name'>
}

/**
 * Number of old items of each kind to look for in the new list: enough to tell whether items have kept their
 * `placeInList`.
 */
const sampleSize = 200

/**
 * Carries favourites, watch history and downloads over to the new items when a list is re-imported, as `RenewedList`
 * decides. They survive if an item is missing for a while, for example because the account has expired.
 */
export class FollowedItems {
  readonly #connection: Connection
  readonly #providerId: number
  readonly #types: readonly StreamType[]
  /** Names of the remembered items, as a set because every new item is looked up in it. */
  readonly #names = new Set<string>()
  readonly #places = new Set<string>()
  /** Ids of the new items whose name or `placeInList` matches that of a remembered item. */
  readonly #met: number[] = []
  /** The favourites when the import began, except damaged ones. */
  #favorites: RememberedItem[] = []
  /** Set this if not all old items can be read. Remembered items are then looked up only in the new list. */
  isOldListDamaged = false

  constructor(connection: Connection, providerId: number, types: readonly StreamType[]) {
    this.#connection = connection
    this.#providerId = providerId
    this.#types = types
  }

  /**
   * Notes which items to look out for among the new ones: favourites, watched items and `others`, which are remembered
   * outside the store. Call this before the new items arrive.
   */
  begin(others: readonly RememberedItem[]) {
    const editions = currentEditions(this.#connection, this.#providerId)
    this.#favorites = rememberedFavorites(this.#connection, this.#providerId, editions, { skipDamaged: true })
    const { favorites, watched, kept } = this.#remembered(this.#favorites, others)
    for (const { name, url } of [...favorites, ...watched, ...kept]) {
      this.#names.add(name.trim())
      this.#places.add(placeInList(url))
    }
  }

  meet({ id, name, url }: StreamItem) {
    if (this.#names.size === 0) return
    if (this.#names.has(name.trim()) || this.#places.has(placeInList(url))) this.#met.push(id)
  }

  /**
   * Moves favourites and watch history to the new items, and returns the new names and addresses of the `others`. Call
   * inside the transaction that replaces the old items with the new ones.
   */
  follow(old: readonly number[], shown: readonly number[], others: readonly RememberedItem[]): ItemMove[] {
    const marked = this.isOldListDamaged
      ? this.#favorites
      : rememberedFavorites(this.#connection, this.#providerId, old)
    const { favorites, watched, kept } = this.#remembered(marked, others)
    const remembered = [...favorites, ...watched, ...kept]
    const now = this.#listedNow(shown, remembered)
    const namesakes = () => {
      const readable = this.isOldListDamaged ? [] : old
      const names = [...remembered, ...now, ...sampleOf(this.#connection, readable)]
      const called = (editions: readonly number[]) => listedCalled(this.#connection, editions, names)
      return { before: called(readable), now: called(shown) }
    }
    const list = new RenewedList({ now, namesakes })
    const follow = (items: readonly RememberedItem[]) => items.map(from => ({ from, to: list.follow(from) }))
    const groupsOf = (editions: readonly number[]) => typesOfGroups(this.#connection, editions)
    const groups = this.isOldListDamaged ? [] : movedGroups(groupsOf(old), groupsOf(shown))
    moveFavorites(this.#connection, this.#providerId, follow(favorites), groups)
    moveWatched(this.#connection, this.#providerId, follow(watched))
    return follow(kept).map(({ from, to: { url, name } }) => ({ from, to: { url, name } }))
  }

  #remembered(favorites: readonly RememberedItem[], others: readonly RememberedItem[]) {
    const isRenewed = ({ type }: RememberedItem) => type === undefined || this.#types.includes(type)
    return {
      favorites: favorites.filter(isRenewed),
      watched: watchedItems(this.#connection, this.#providerId).filter(isRenewed),
      kept: others.filter(isRenewed),
    }
  }

  #listedNow(editions: readonly number[], remembered: readonly RememberedItem[]) {
    const met = listedItems(
      this.#connection,
      'StreamItem.id IN (SELECT value FROM json_each(?))',
      JSON.stringify(this.#met),
    )
    // Items marked or watched while the new ones arrived.
    const late = remembered.filter(({ name }) => !this.#names.has(name.trim()))
    return late.length ? [...met, ...listedCalled(this.#connection, editions, late)] : met
  }
}

/**
 * Finds the current versions of items on a page that was opened before their list was re-imported. Null for an item that
 * is already current, or gone. Searches each list only once, because a search reads all of its names.
 */
export function findItemsToday(connection: Connection, items: readonly StreamItem[]): (StreamItem | null)[] {
  const old = items.filter(({ id, providerId }) => providerId !== null && !isShown(connection, id))
  const today = new Map<StreamItem, StreamItem | null>()
  for (const providerId of new Set(old.map(item => item.providerId!))) {
    const ofProvider = old.filter(item => item.providerId === providerId)
    for (const [item, channel] of channelsInPlace(connection, providerId, ofProvider))
      today.set(item, channel)
    const own = ofProvider.filter(item => !today.has(item))
    if (!own.length) continue
    const namesakes = new Map(own.map(({ name }) => [nameKey(name), [] as (ListedItem & { id: number })[]]))
    for (const item of listedCalled(connection, currentEditions(connection, providerId), own))
      namesakes.get(nameKey(item.name))?.push(item)
    for (const item of own) {
      const now = namesakes.get(nameKey(item.name))!
      const list = new RenewedList({ now, namesakes: () => ({ before: [], now: [] }) })
      const found = list.follow(item).item
      today.set(item, found ? getStreamById(connection, found.id) : null)
    }
  }
  return items.map(item => today.get(item) ?? null)
}

/**
 * Finds the channels that still have their address. They may have a new name: channels for single events share a
 * placeholder name while nothing is on, so a channel that has the old name now is often another one.
 */
function channelsInPlace(connection: Connection, providerId: number, items: readonly StreamItem[]) {
  const channels = items.filter(({ type }) => type === 'live')
  const edition = currentEdition(connection, providerId, 'live')
  if (!channels.length || edition === undefined) return []
  const addressOf = ({ url }: StreamItem) => url.trim()
  // A list may have several names for one address.
  const namedAddressOf = (item: StreamItem) => `${addressOf(item)} ${item.name.trim()}`
  const found = streamsWithAddresses(connection, [edition], channels.map(addressOf))
  const now = new Map(found.flatMap(item => [addressOf, namedAddressOf].map(key => [key(item), item])))
  return channels.flatMap(item => {
    const channel = now.get(namedAddressOf(item)) ?? now.get(addressOf(item))
    return channel ? [[item, channel] as const] : []
  })
}

/** Up to `sampleSize` items from each edition, spread evenly over it. */
function sampleOf(connection: Connection, editions: readonly number[]) {
  return editions.flatMap(edition => {
    const [first, end] = numbersOf(edition)
    const sql = 'SELECT max(id) AS last FROM StreamItem WHERE id BETWEEN ? AND ?'
    const last = connection.get<{ last: number | null }>(sql, first, end)?.last ?? first
    const step = Math.max(1, (last - first) / sampleSize)
    const ids = Array.from({ length: sampleSize }, (_, i) => first + Math.floor(i * step))
    return listedItems(connection, 'StreamItem.id IN (SELECT value FROM json_each(?))', JSON.stringify(ids))
  })
}

function listedCalled(
  connection: Connection,
  editions: readonly number[],
  called: readonly Pick<ListedItem, 'name'>[],
) {
  const names = JSON.stringify([...new Set(called.map(({ name }) => nameKey(name)))])
  const condition = `StreamItem.id IN (
    SELECT id FROM StreamItem INDEXED BY searchStreams
    WHERE id BETWEEN ? AND ? AND nameKey IN (SELECT value FROM json_each(?)))`
  return editions.flatMap(edition => listedItems(connection, condition, ...numbersOf(edition), names))
}

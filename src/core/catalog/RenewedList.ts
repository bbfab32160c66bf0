import { placeInList, serverOf } from '../addresses/accounts'
import { readName } from '../titles/readName'
import { titleKey } from '../titles/sameTitle'
import type { StreamItem, StreamType } from './streamItem'

/** What distinguishes an item from the others in its list. */
export type ListedItem = Pick<StreamItem, 'type' | 'name' | 'url' | 'categoryName'>

/**
 * An item as stored in favourites, history and downloads. Only favourites have a group; favourites stored by older
 * versions may have neither a type nor a group.
 */
export interface RememberedItem extends Pick<StreamItem, 'name' | 'url'> {
  type?: StreamType
  categoryName?: string
}

/**
 * The name and address to store for an item from now on. `item` is missing if the new list doesn't contain it, perhaps
 * only temporarily.
 */
export interface FollowedItem<Item> extends Pick<StreamItem, 'name' | 'url'> {
  item?: Item
}

export interface Renewal<Item> {
  /** Items in the new list that share their name or `placeInList` with an item to look up. */
  now: readonly Item[]
  /**
   * Reads all items of the old and the new list that share their name with one of these: an item in `now`, an item to
   * look up, or an item from a sample of the old list. Most imports never need this.
   */
  namesakes: () => { before: readonly ListedItem[]; now: readonly ListedItem[] }
}

/**
 * Finds items again after their list was re-imported; favourites, history and downloads all use it. Addresses may
 * contain a token that changes daily, and ids may be reassigned; names change too, but rarely at the same time. Names
 * are compared including their quality labels: without these, a film and its 4K copy would have the same name.
 */
export class RenewedList<Item extends ListedItem> {
  readonly #now: NamedItems<Item>
  readonly #places = new Map<string, Item[]>()
  readonly #readNamesakes: Renewal<Item>['namesakes']
  #namesakes?: Record<'before' | 'now', NamedItems<ListedItem>>
  /** Results of `#hasKeptPlaces`, by kind of item and server of the old list. */
  readonly #keptPlaces = new Map<string, boolean | undefined>()

  constructor({ now, namesakes }: Renewal<Item>) {
    this.#now = new NamedItems(now)
    for (const item of now) addTo(this.#places, placeInList(item.url), item)
    this.#readNamesakes = namesakes
  }

  follow(remembered: RememberedItem): FollowedItem<Item> {
    const item = this.#find(remembered)
    if (item) return { url: item.url.trim(), name: item.name, item }
    // If another item has the old address now, this one gets an address that leads nowhere: the old address would open
    // the wrong item.
    const url = this.#at(remembered) ? missingAddress(remembered) : remembered.url
    return { url, name: remembered.name }
  }

  #find(remembered: RememberedItem): Item | undefined {
    const there = this.#at(remembered)
    const namesakes = this.#now.called(remembered)
    if (there && namesakes.includes(there)) return there
    if (there && this.#isRenamed(remembered, there, namesakes.length > 0)) return there
    const candidates = [...namesakes, ...this.#resorted(remembered)]
    if (there && candidates.includes(there)) return there
    return candidates.length > 1 ? this.#closest(remembered, candidates) : candidates[0]
  }

  /**
   * Finds items that may be the remembered one with a new type, as when a film used to be among the channels. Only
   * considers types that have gained items of this name, and only if the remembered type has lost some.
   */
  #resorted(remembered: RememberedItem): readonly Item[] {
    const { name, type } = remembered
    const others = type ? this.#now.called({ name }).filter(item => item.type !== type) : []
    if (!others.length) return others
    const { before, now } = this.#lists
    const gain = (item: RememberedItem) => now.called(item).length - before.called(item).length
    return gain(remembered) < 0 ? others.filter(item => gain(item) > 0) : []
  }

  /** Whether `there`, the item now at the remembered address, is the same item with another name or type. */
  #isRenamed(remembered: RememberedItem, there: Item, hasNamesakes: boolean): boolean {
    const hasKind = !remembered.type || there.type === remembered.type
    if (!hasKind && there.name.trim() !== remembered.name.trim()) return false
    const before = this.#lists.before.called(there)
    // The old list already had this item: only the remembered name or type is out of date.
    if (before.some(item => addressOf(item) === addressOf(there))) return true
    const hasStayed = (item: ListedItem) => this.#lists.now.holds(item)
    // Another item now has the remembered name, and is usually the right one. But channels for single events share a
    // placeholder name while nothing is on. So if another channel has kept that name, and the old list didn't contain
    // the name of `there`, then `there` is the remembered channel with a new name.
    if (hasNamesakes)
      return (
        remembered.type === 'live' && !before.length && this.#lists.before.called(remembered).some(hasStayed)
      )
    if (this.#hasKeptPlaces(there.type, serverOf(remembered.url)) === false) return false
    // A channel at the same address counts as renamed even if the old list had its new name at another address:
    // channels for single events swap names from one day to the next.
    if (there.type === 'live') return true
    // If the old list had an item with the new name at another address, and it is no longer at that address, the ids
    // have shifted: `there` is then a different item, not a renamed one.
    return before.every(hasStayed)
  }

  #at(remembered: RememberedItem): Item | undefined {
    const address = addressOf(remembered)
    const hasName = ({ name }: Item) => name.trim() === remembered.name.trim()
    const items = preferring(this.#places.get(placeInList(address)) ?? [], hasName)
    const server = serverOf(address)
    // An item on another server only counts if most titles have kept their `placeInList` there: otherwise, the new list
    // is probably another provider's. If the provider has renamed all titles, an item only counts if its title without
    // labels is the same.
    const isSameList = (item: Item) =>
      serverOf(item.url) === server ||
      (this.#hasKeptPlaces(item.type, server) ?? titleOf(item) === titleOf(remembered))
    return items.find(item => addressOf(item) === address) ?? items.find(isSameList)
  }

  /**
   * Whether most titles that the old list had on this server have the same `placeInList` in the new list, even if they
   * are on another server now. If not, the provider has renumbered its titles, or the new list is another provider's.
   * Only compares items of the same type, because a provider may renumber its channels, but not its films. Undefined if
   * there is nothing to compare.
   */
  #hasKeptPlaces(type: StreamType, server: string | undefined): boolean | undefined {
    const key = `${type} ${server}`
    if (!this.#keptPlaces.has(key)) this.#keptPlaces.set(key, this.#compare(type, server))
    return this.#keptPlaces.get(key)
  }

  #compare(type: StreamType, server: string | undefined): boolean | undefined {
    const { before, now } = this.#lists
    let [kept, left] = [0, 0]
    for (const [item, ...others] of before.byName()) {
      const [present, ...copies] = now.called(item)
      // Skips names that occur more than once in either list, because it isn't clear which item is which.
      if (!present || others.length || copies.length) continue
      if (item.type !== type || serverOf(item.url) !== server) continue
      if (placeInList(present.url) === placeInList(item.url)) kept++
      else left++
    }
    return kept + left ? kept > left : undefined
  }

  /**
   * Chooses among several items with the remembered name. Narrows them down by three criteria in turn, ignoring any
   * that none of them meets: the same group, an address that the old list didn't have, and the same file name, which
   * stays the same when the token in the address changes. If several are left, assumes that they are in the same order
   * as the old items with this name whose addresses have disappeared.
   */
  #closest(remembered: RememberedItem, namesakes: readonly Item[]): Item | undefined {
    const address = addressOf(remembered)
    const before = this.#lists.before.called(remembered)
    const group = before.find(item => addressOf(item) === address)?.categoryName ?? remembered.categoryName
    const hasGroup = ({ categoryName }: ListedItem) => categoryName.trim() === group?.trim()
    // If no namesake is in that group, the group was probably renamed.
    const isBeside = namesakes.some(hasGroup) ? hasGroup : () => true
    const [known, present] = [before, namesakes].map(items => new Set(items.map(addressOf)))
    const arrived = preferring(namesakes.filter(isBeside), item => !known!.has(addressOf(item)))
    const alike = preferring(arrived, item => fileOf(item) === fileOf(remembered))
    const left = before.filter(item => isBeside(item) && !present!.has(addressOf(item)))
    const place = left.findIndex(item => addressOf(item) === address)
    return alike[Math.min(Math.max(place, 0), alike.length - 1)]
  }

  get #lists() {
    if (!this.#namesakes) {
      const { before, now } = this.#readNamesakes()
      this.#namesakes = { before: new NamedItems(before), now: new NamedItems(now) }
    }
    return this.#namesakes
  }
}

class NamedItems<Item extends ListedItem> {
  readonly #items = new Map<string, Item[]>()
  readonly #places = new Set<string>()

  constructor(items: Iterable<Item>) {
    for (const item of items) {
      addTo(this.#items, item.name.trim(), item)
      this.#places.add(namedPlace(item))
    }
  }

  /** Whether the list has an item with the same type, name and `placeInList`. */
  holds(item: ListedItem): boolean {
    return this.#places.has(namedPlace(item))
  }

  byName() {
    return this.#items.values() as Iterable<[Item, ...Item[]]>
  }

  called({ name, type }: Pick<RememberedItem, 'name' | 'type'>): readonly Item[] {
    const items = (name.trim() && this.#items.get(name.trim())) || []
    return type ? items.filter(item => item.type === type) : items
  }
}

const namedPlace = ({ type, name, url }: ListedItem) => `${type} ${placeInList(url)} ${name.trim()}`

/** An address that leads nowhere. It differs for each missing item, even for a film and a series with the same name. */
const missingAddress = ({ type, name, url }: RememberedItem) =>
  `missing:${[type, name.trim(), url.trim()].join(':').replace(/[/@]/g, '_')}`

const titleOf = ({ name }: Pick<StreamItem, 'name'>) => titleKey(readName(name).title)

const addressOf = ({ url }: Pick<StreamItem, 'url'>) => url.trim()

const fileOf = (item: Pick<StreamItem, 'url'>) =>
  addressOf(item)
    .replace(/[?#].*$/, '')
    .replace(/^.*\//, '')

function preferring<Item>(items: readonly Item[], isPreferred: (item: Item) => boolean): readonly Item[] {
  const preferred = items.filter(isPreferred)
  return preferred.length ? preferred : items
}

function addTo<Item>(lists: Map<string, Item[]>, key: string, item: Item) {
  const list = lists.get(key)
  if (list) list.push(item)
  else lists.set(key, [item])
}

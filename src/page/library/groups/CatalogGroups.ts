/*
 * Derives the group lists that a screen shows and writes changes to the favourites. Catalogue
 * names pass the filter to become `names`, and the search narrows those to `found`; favourites
 * pass the same filter. These lists are computed on reading, so `search` is the only observable
 * value held here itself. Changes go to `catalog.favorites`, and the lists follow from there.
 */
import { makeAutoObservable } from 'mobx'
import type { ContentKind } from '../../../core/catalog'
import { mergeReorderedGroups } from '../../../core/groups/mergeReorderedGroups'
import { withoutAccents } from '../../../core/titles/words'
import type { CatalogState } from '../../data/CatalogState'
import { hapticLight, hapticMedium } from '../../ui/haptics'
import type { IconName } from '../../ui/icons/icons'
import { replaceSnackBar } from '../../ui/routes'
import { type GroupFilterDialogs, GroupFilterState } from './GroupFilterState'

/** The groups of one content kind, without those hidden by the group filter. */
export class CatalogGroups {
  readonly filter: GroupFilterState
  search = ''
  readonly #kind: ContentKind
  readonly #catalog: CatalogState

  constructor(kind: ContentKind, catalog: CatalogState, dialogs: GroupFilterDialogs) {
    this.#kind = kind
    this.#catalog = catalog
    this.filter = new GroupFilterState(kind, catalog, dialogs)
    // `filter` is never reassigned and makes itself observable, so it is left out here. `autoBind`
    // lets components pass methods such as `setSearch` as bare callbacks.
    makeAutoObservable(this, { filter: false, isFavorite: false }, { autoBind: true })
  }

  get names(): readonly string[] {
    return this.filter.applyGroupFilter(this.#catalog.groupNamesForContentKind(this.#kind))
  }

  get found(): readonly string[] {
    // Both sides are folded the same way, so " slask " finds "PL | ŚLĄSK". Blank text returns
    // `names` unchanged.
    const text = withoutAccents(this.search.trim())
    return text ? this.names.filter(name => withoutAccents(name).includes(text)) : this.names
  }

  /** The favourite groups that pass the filter, in the user's order. */
  get favorites(): readonly string[] {
    return this.filter.applyGroupFilter(this.#catalog.favorites.groupsOf(this.#kind))
  }

  isFavorite(name: string): boolean {
    return this.#catalog.favorites.isFavoriteGroup(this.#kind, name)
  }

  setSearch(text: string) {
    this.search = text
  }

  async toggleFavorite(name: string, { fromLongPress = false } = {}) {
    // Must be read before the toggle, which reverses it; the message depends on the earlier state.
    const wasFavorite = this.isFavorite(name)
    if (fromLongPress) hapticMedium()
    else hapticLight()
    // The haptic has already been given by now, but the message waits for the store. If storing
    // fails, no message appears.
    await this.#catalog.favorites.toggleFavoriteGroup(this.#kind, name)
    if (wasFavorite) tellRemoved()
    else tell('Grupo añadido', 'starred')
  }

  async removeFavorite(name: string) {
    // The call below is a toggle, so without this check a second removal would add the group
    // again.
    if (!this.isFavorite(name)) return
    await this.#catalog.favorites.toggleFavoriteGroup(this.#kind, name)
    tellRemoved()
  }

  async addFavorites(names: readonly string[]) {
    const { favorites } = this.#catalog
    // Starts from the unfiltered favourites, so those hidden by the filter are kept. The set keeps
    // the first of equal names: A, B plus " B ", C gives A, B, C.
    const known = [...favorites.groupsOf(this.#kind), ...names.map(name => name.trim())]
    await favorites.setFavoriteGroups(this.#kind, [...new Set(known)])
  }

  /**
   * Stores a new order of the visible favourites, and puts them together where the first of them was. Those hidden by
   * the filter keep their order around them.
   */
  async reorderFavorites(reordered: readonly string[]) {
    const { favorites } = this.#catalog
    // The whole stored list goes in as well, because storing `reordered` alone would drop the
    // hidden favourites.
    await favorites.setFavoriteGroups(
      this.#kind,
      mergeReorderedGroups(favorites.groupsOf(this.#kind), reordered),
    )
  }
}

const tell = (text: string, icon: IconName) =>
  replaceSnackBar(text, { icon, durationMs: 2000, background: '#2a2418' })
const tellRemoved = () => tell('Grupo eliminado', 'notStarred')

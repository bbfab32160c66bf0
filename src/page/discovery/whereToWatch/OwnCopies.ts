import { makeAutoObservable, observableRef } from 'mobx'
import type { StreamItem } from '../../../core/catalog'

export interface CopyGroup {
  /** Empty for items without a group. */
  name: string
  items: readonly StreamItem[]
}

export interface CopyRow {
  group: number
  /** Undefined in the heading row of a group. */
  item?: StreamItem
}

/**
 * The user's copies of a title, in groups that can be collapsed. Favourite groups come first, expanded. If there are
 * none, only the first group is expanded.
 */
export class OwnCopies {
  readonly groups: readonly CopyGroup[]
  readonly count: number
  readonly areInFavoriteGroups: boolean
  private open: ReadonlySet<number>

  constructor(items: readonly StreamItem[], favoriteGroups: readonly string[]) {
    const names = [...new Set(items.map(({ categoryName }) => categoryName.trim()))]
    const groups = names.map(name => ({
      name,
      items: items.filter(({ categoryName }) => categoryName.trim() === name),
    }))
    const favorites = new Set(favoriteGroups.map(name => name.trim()))
    const isFavorite = ({ name }: CopyGroup) => favorites.has(name)
    const first = groups.filter(isFavorite)
    this.groups = [...first, ...groups.filter(group => !isFavorite(group))]
    this.count = items.length
    this.areInFavoriteGroups = first.length > 0
    this.open = new Set(first.length > 0 ? first.keys() : [0])
    makeAutoObservable<this, 'open'>(this, { groups: false, count: false, open: observableRef })
  }

  get rows(): readonly CopyRow[] {
    return this.groups.flatMap(({ items }, group) => [
      { group },
      ...(this.isOpen(group) ? items.map(item => ({ group, item })) : []),
    ])
  }

  isOpen(group: number): boolean {
    return this.open.has(group)
  }

  toggle(group: number) {
    const open = new Set(this.open)
    if (!open.delete(group)) open.add(group)
    this.open = open
  }
}

import type { StreamItem } from '../../../core/catalogue'
import { cleanMovieTitle, cleanSeriesTitle, stripQualityTags } from '../../../core/titles/clean'
import { compareByQualityRank } from '../../../core/titles/quality'

export interface FoldedItems {
  /** Each title once, in its best version, by name. */
  readonly items: readonly StreamItem[]
  /** All versions of an item that has several, the best first. */
  readonly versions: ReadonlyMap<StreamItem, readonly StreamItem[]>
}

const cleanName = ({ type, name }: StreamItem) => {
  const clean = type === 'live' ? stripQualityTags : type === 'series' ? cleanSeriesTitle : cleanMovieTitle
  return clean(name).trim().toLowerCase()
}

/** What a search finds comes in several qualities and languages: one cell for each title. */
export function groupChannelVariants(found: readonly StreamItem[]): FoldedItems {
  const byTitle = new Map<string, StreamItem[]>()
  for (const item of found) {
    const title = `${item.type} ${cleanName(item)}`
    byTitle.set(title, [...(byTitle.get(title) ?? []), item])
  }
  const versions = new Map<StreamItem, readonly StreamItem[]>()
  const items = [...byTitle.values()].map(sameTitle => {
    const [best, ...others] = sameTitle.toSorted(compareByQualityRank)
    if (others.length > 0) versions.set(best!, [best!, ...others])
    return best!
  })
  const named = items.map(item => ({ item, name: item.name.toLowerCase() }))
  named.sort((a, b) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0))
  return { items: named.map(({ item }) => item), versions }
}

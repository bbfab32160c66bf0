import type { StreamItem } from '../../../core/catalog'
import { stripQualityTags } from '../../../core/titles/clean'
import { readItem } from '../../../core/titles/copies'
import { compareByQualityRank } from '../../../core/titles/quality'
import { titleKey } from '../../../core/titles/sameTitle'
import { shownTitle } from '../../../core/titles/shownTitle'

export interface FoldedItems {
  /** Each title once, in its best version, by name. */
  readonly items: readonly StreamItem[]
  /** All versions of an item that has several, the best first. */
  readonly versions: ReadonlyMap<StreamItem, readonly StreamItem[]>
}

/** What all versions of a title have in common. Two films of one name have their years, playlists hold single episodes. */
function commonName(item: StreamItem): string {
  if (item.type === 'live') return stripQualityTags(item.name)
  const { title, year, season, episode } = readItem(item)
  const part = item.type === 'movie' ? year : episode && `${season} ${episode}`
  return `${titleKey(title)} ${part ?? ''}`
}

/** What a search finds comes in several qualities and languages: one cell for each title. */
export function groupChannelVariants(found: readonly StreamItem[]): FoldedItems {
  const byTitle = new Map<string, StreamItem[]>()
  for (const item of found) {
    const title = `${item.type} ${commonName(item).trim().toLowerCase()}`
    byTitle.set(title, [...(byTitle.get(title) ?? []), item])
  }
  const versions = new Map<StreamItem, readonly StreamItem[]>()
  const items = [...byTitle.values()].map(sameTitle => {
    const [best, ...others] = sameTitle.toSorted(compareByQualityRank)
    if (others.length > 0) versions.set(best!, [best!, ...others])
    return best!
  })
  const named = items.map(item => ({ item, name: shownTitle(item.name).toLowerCase() }))
  named.sort((a, b) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0))
  return { items: named.map(({ item }) => item), versions }
}

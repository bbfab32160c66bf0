import type { StreamItem } from '../../../core/catalog'
import { hasQualityIn } from '../../../core/search/phrase'
import { stripQualityTags } from '../../../core/titles/clean'
import { readItem } from '../../../core/titles/copies'
import { countryBehind } from '../../../core/titles/nameLabels'
import { compareByQualityRank } from '../../../core/titles/quality'
import { titleKey } from '../../../core/titles/sameTitle'

export interface FoldedItems {
  /** Each title once, in its best version. */
  readonly items: readonly StreamItem[]
  /** All versions of an item that has several, the best first. */
  readonly versions: ReadonlyMap<StreamItem, readonly StreamItem[]>
}

/**
 * Key shared by all versions of a title. Includes season and episode, because an item can be a single episode (from an
 * M3U playlist) or a single season (from a provider account).
 */
function commonName(item: StreamItem): string {
  if (item.type === 'live') return stripQualityTags(item.name).trim().toLowerCase()
  const { title, year, season, episode } = readItem(item)
  return [titleKey(title), year, countryBehind(item.name), season, episode].join(' ')
}

/**
 * Combines the qualities and languages of each title in the search results into one cell. The cell has the position of
 * the first version found, so that later results don't move anything. A version in the quality that was typed counts as
 * the best.
 */
export function groupChannelVariants(found: readonly StreamItem[], phrase = ''): FoldedItems {
  const isAsTyped = hasQualityIn(phrase)
  const byTitle = new Map<string, StreamItem[]>()
  for (const item of found) {
    const title = `${item.type} ${commonName(item)}`
    const versions = byTitle.get(title)
    if (versions) versions.push(item)
    else byTitle.set(title, [item])
  }
  const versions = new Map<StreamItem, readonly StreamItem[]>()
  const items = [...byTitle.values()].map(sameTitle => {
    const [best, ...others] = sameTitle.toSorted(
      (a, b) => Number(isAsTyped(b)) - Number(isAsTyped(a)) || compareByQualityRank(a, b),
    )
    if (others.length > 0) versions.set(best!, [best!, ...others])
    return best!
  })
  return { items, versions }
}

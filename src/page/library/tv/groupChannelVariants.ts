import type { StreamItem } from '../../../core/catalog'
import { cleanMovieTitle, cleanSeriesTitle, stripQualityTags } from '../../../core/titles/clean'
import { compareByQualityRank } from '../../../core/titles/quality'
import { shownTitle } from '../../../core/titles/shownTitle'
import { yearInTitle } from '../../../core/titles/tmdbQuery'

export interface FoldedItems {
  /** Each title once, in its best version, by name. */
  readonly items: readonly StreamItem[]
  /** All versions of an item that has several, the best first. */
  readonly versions: ReadonlyMap<StreamItem, readonly StreamItem[]>
}

const versionWords = /\b(?:HDR(?:10)?|Dolby Vision|Latino|VOSE?|Subtitulad[ao])\b/gi

/** What all versions of a title are called. Two films of one name have their years. */
function commonName({ type, name }: StreamItem): string {
  if (type === 'live') return stripQualityTags(name)
  const title = stripQualityTags(shownTitle(name).replace(versionWords, ' '))
  return type === 'series' ? cleanSeriesTitle(title) : `${cleanMovieTitle(title)} ${yearInTitle(name) ?? ''}`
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

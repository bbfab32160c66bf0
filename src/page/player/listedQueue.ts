import { findProviderForItem, type SeriesEpisode, type StreamItem } from '../../core/catalog'
import { systemClock, withTimeout } from '../../core/clock'
import { log } from '../../core/log'
import type { EpisodeQueue } from '../../core/player/episodes'
import { titleOfItem } from '../../core/titles/copies'
import { shownTitle } from '../../core/titles/shownTitle'
import { listedSeasons } from '../../core/watching/listedSeasons'
import { needsParentalUnlock } from '../parental/checkParentalForItem'
import type { AppObjects } from '../window/AppObjects'

/** Query limit. No series has this many episodes in a playlist. */
const mostEpisodes = 2000
/**
 * How long to wait for the other episodes. For a few seconds after an import they can't be found yet; the chosen
 * episode then plays without a next one.
 */
const longestWaitMs = 1500

/**
 * Builds the queue for an episode from an M3U playlist, where each episode is a separate item: finds the others by
 * their title. Undefined if the item is a film, isn't from an M3U playlist, or has no episode number in its name.
 */
export async function listedQueue(
  { catalog, device }: Pick<AppObjects, 'catalog' | 'device'>,
  item: StreamItem,
): Promise<EpisodeQueue | undefined> {
  const provider = findProviderForItem(catalog.providers, item)
  if (item.type !== 'series' || !provider?.isM3u) return undefined
  const lookup = { providerId: provider.id, type: 'series', most: mostEpisodes } as const
  const answer = device.data.matchTitles({ ...lookup, titles: [titleOfItem(item)] })
  const [found = []] = await withTimeout(systemClock, longestWaitMs, answer).catch(error => {
    log.warn('[startPlayback] episodes:', error)
    return []
  })
  // Skips locked episodes, because the PIN isn't requested between episodes.
  const copies = found.filter(copy => !needsParentalUnlock({ catalog }, copy))
  const listed = listedSeasons(item, copies)
  if (!listed) return undefined
  const items = new Map([item, ...copies].map(copy => [copy.url, copy]))
  const { seasons, place } = listed
  const nameOf = ({ id }: SeriesEpisode) => shownTitle(items.get(id)!)
  return {
    series: item,
    seasons,
    ...place,
    urlFor: ({ id }) => id,
    itemFor: ({ id }) => items.get(id)!,
    titleFor: nameOf,
    displayNameFor: nameOf,
  }
}

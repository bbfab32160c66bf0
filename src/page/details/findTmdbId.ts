import { additionalInfo, type StreamItem, setAdditionalInfo } from '../../core/catalog'
import { cachedTmdbId } from '../../core/titles/tmdbMatch'
import type { DiscoveryApi } from '../../device/api'

/**
 * Finds the metadata service's id for a film or series from the user's lists. Also stores the id on the item, so that
 * the next page with this item needn't look it up.
 */
export async function findTmdbId(
  discovery: Pick<DiscoveryApi, 'findTmdbMatch'>,
  item: StreamItem,
): Promise<number | undefined> {
  const known = cachedTmdbId(item, item.type === 'series' ? 'series' : 'movie')
  if (known) return known
  const { id, type, name, url, additionalInfoJson } = item
  const match = await discovery.findTmdbMatch({ id, type, name, url, additionalInfoJson })
  if (!match) return undefined
  setAdditionalInfo(item, { ...additionalInfo(item), ...match.extras })
  return match.tmdbId
}

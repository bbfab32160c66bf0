import type { StreamItem, TitleKind } from '../../../core/catalog'
import { seededRandom, shuffled } from '../../../core/random'
import type { AppObjects } from '../../window/AppObjects'
import type { HomeLists } from '../HomeLists'

const mostLookedAt = 500
const mostPicks = 20

interface Services {
  lists: Pick<HomeLists, 'favoriteGroupsOf' | 'filterOf'>
  catalog: Pick<AppObjects['catalog'], 'activeProviderId'>
  device: { data: Pick<AppObjects['device']['data'], 'findStreamsPage' | 'findLatestAdditions'> }
}

/**
 * Up to 20 titles from the user's favourite groups, the same all day. If those groups are empty, picks from the latest
 * additions to the list; without favourite groups, there are no picks.
 */
export async function pickFavoriteGroupItems(
  { lists, catalog, device }: Services,
  type: TitleKind,
  now = new Date(),
): Promise<StreamItem[]> {
  const { activeProviderId: providerId } = catalog
  const groups = lists.favoriteGroupsOf(type)
  if (providerId === undefined || groups.length === 0) return []
  const limit = Math.max(mostPicks, Math.floor(mostLookedAt / groups.length))
  const ofGroups = await Promise.all(
    groups.map(group => device.data.findStreamsPage({ providerId, type, limit, group })),
  )
  const found = ofGroups.flat().filter(({ categoryName }) => groups.includes(categoryName.trim()))
  const pool =
    found.length > 0
      ? found.slice(0, mostLookedAt)
      : await device.data.findLatestAdditions({
          providerId,
          type,
          limit: mostLookedAt,
          filter: lists.filterOf(type),
        })
  return shuffled(pool, seededRandom(now.getDate())).slice(0, mostPicks)
}

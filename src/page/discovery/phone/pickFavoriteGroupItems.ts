import { type ContentKind, type StreamItem, streamTypeOf } from '../../../core/catalog'
import { seededRandom, shuffled } from '../../../core/random'
import type { AppObjects } from '../../window/AppObjects'

const mostLookedAt = 500
const mostPicks = 20

interface App {
  catalog: Pick<AppObjects['catalog'], 'activeProviderId'>
  device: { data: Pick<AppObjects['device']['data'], 'findStreamsPage'> }
}

/**
 * Up to 20 titles of the user's favourite groups, the same all day; when the groups hold none, of the whole list. Without
 * favourite groups there is nothing to pick from.
 */
export async function pickFavoriteGroupItems(
  { catalog, device }: App,
  kind: ContentKind,
  groups: readonly string[],
  now = new Date(),
): Promise<StreamItem[]> {
  const { activeProviderId: providerId } = catalog
  if (providerId === undefined || groups.length === 0) return []
  const page = (limit: number, group?: string) =>
    device.data.findStreamsPage({ providerId, type: streamTypeOf(kind), limit, group: group ?? null })
  const ofEach = Math.max(mostPicks, Math.floor(mostLookedAt / groups.length))
  const ofGroups = await Promise.all(groups.map(group => page(ofEach, group)))
  const found = ofGroups.flat().filter(({ categoryName }) => groups.includes(categoryName.trim()))
  const pool = found.length > 0 ? found.slice(0, mostLookedAt) : await page(mostLookedAt)
  return shuffled(pool, seededRandom(now.getDate())).slice(0, mostPicks)
}

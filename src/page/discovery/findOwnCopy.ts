import type { StreamItem } from '../../core/catalog'
import { kindOfTmdbItem, type TmdbItem, titleOfTmdbItem } from '../../core/discovery/tmdbItem'
import type { TitleLookups } from '../data/TitleLookups'

/** A copy of a title in the user's own list. */
export interface FoundCopy {
  item: StreamItem
  /** True if the copy is in a favourite group, and therefore in the right language. */
  isConfirmed: boolean
}

/** Searches the favourite groups first, then the whole list. Null if there is no copy or the search fails. */
export async function findOwnCopy(
  titles: Pick<TitleLookups, 'findTitle'>,
  title: TmdbItem,
  favoriteGroups: readonly string[],
): Promise<FoundCopy | null> {
  const find = (groups?: readonly string[]) =>
    titles.findTitle(kindOfTmdbItem(title), titleOfTmdbItem(title), groups).catch(() => null)
  const favorite = favoriteGroups.length > 0 ? await find(favoriteGroups) : null
  const item = favorite ?? (await find())
  return item && { item, isConfirmed: favorite !== null }
}

import type { StreamItem } from '../../core/catalog'
import { kindOfTmdbItem, type TmdbItem, titleOfTmdbItem } from '../../core/discovery/tmdbItem'
import type { TitleLookups } from '../data/TitleLookups'

/** What the user's own lists hold of a title. */
export interface FoundCopy {
  item: StreamItem
  /** Found in a favourite group, whose language is the right one. */
  isConfirmed: boolean
}

/** First among the favourite groups, then in the whole list. Never fails. */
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

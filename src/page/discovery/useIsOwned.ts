import { useEffect, useState } from 'react'
import { contentKindOf, type StreamItem } from '../../core/catalog'
import { kindOfTmdbItem, titleOfTmdbItem } from '../../core/discovery/tmdbItem'
import { useCatalog } from '../window/AppObjects'
import { type FoundCopy, findOwnCopy } from './findOwnCopy'
import type { HomeTitle } from './HomeLists'

/** Whether a title from the metadata service is in the user's list; see `useOwnCopy`. */
export const useIsOwned = (title: HomeTitle): boolean => useOwnCopy(title) !== undefined

/**
 * Returns the user's own copy of a title from the metadata service, preferably one from a favourite group, because the
 * user's favourite groups are in their language. Returns undefined if there is none, until the lookup finishes, and for
 * titles that come from the user's list anyway. Titles rendered together share one request. Call it in an observer, so
 * that a change of the list triggers a new lookup.
 */
export function useOwnCopy(title: HomeTitle): StreamItem | undefined {
  const { titles, edition, favorites } = useCatalog()
  const groups = favorites.groupsOf(contentKindOf(kindOfTmdbItem(title)))
  const [found, setFound] = useState<{ key: string; copy: FoundCopy | null }>()
  const key = `${title.media_type} ${JSON.stringify(titleOfTmdbItem(title))}`
  // biome-ignore lint/correctness/useExhaustiveDependencies: `edition` changes with the items, `key` with the title
  useEffect(() => {
    if (title.own) return
    let isWanted = true
    void findOwnCopy(titles, title, groups).then(copy => isWanted && setFound({ key, copy }))
    return () => {
      isWanted = false
    }
  }, [titles, edition, groups, key])
  return found?.key === key ? found.copy?.item : undefined
}

import { useEffect, useState } from 'react'
import { contentKindOf, type StreamItem } from '../../core/catalog'
import { kindOfTmdbItem, titleOfTmdbItem } from '../../core/discovery/tmdbItem'
import { useCatalog } from '../window/AppObjects'
import { type FoundCopy, findOwnCopy } from './findOwnCopy'
import type { HomeTitle } from './HomeLists'

/** Whether the user's lists hold a title of the metadata service; see `useOwnCopy`. */
export const useIsOwned = (title: HomeTitle): boolean => useOwnCopy(title) !== undefined

/**
 * What the user's lists have of a title of the metadata service, in the favourite groups if it is there: they are in the
 * user's language. Nothing of a title that comes from there itself. It is known a moment after the title is drawn; all
 * titles that are drawn together are one request. For observers: another list is asked anew.
 */
export function useOwnCopy(title: HomeTitle): StreamItem | undefined {
  const { titles, edition, favorites } = useCatalog()
  const groups = favorites.groupsOf(contentKindOf(kindOfTmdbItem(title)))
  const [found, setFound] = useState<{ key: string; copy: FoundCopy | null }>()
  const key = `${title.media_type} ${JSON.stringify(titleOfTmdbItem(title))}`
  // biome-ignore lint/correctness/useExhaustiveDependencies: other items may hold it; the key stands for the title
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

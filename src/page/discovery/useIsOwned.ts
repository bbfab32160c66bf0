import { useEffect, useState } from 'react'
import type { TmdbItem } from '../../core/discovery/tmdbItem'
import { useCatalog } from '../window/AppObjects'

/**
 * Whether the user's lists hold a title of the metadata service. It is known a moment after the title is drawn; all titles
 * that are drawn together are one request. For observers: another list is asked anew.
 */
export function useIsOwned({ title, media_type }: Pick<TmdbItem, 'title' | 'media_type'>): boolean {
  const { titles, edition } = useCatalog()
  const [isOwned, setOwned] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: other items may hold the title
  useEffect(() => {
    let isWanted = true
    titles
      .findTitle(media_type === 'tv' ? 'series' : 'movie', title)
      .catch(() => null)
      .then(found => isWanted && setOwned(found !== null))
    return () => {
      isWanted = false
    }
  }, [titles, edition, title, media_type])
  return isOwned
}

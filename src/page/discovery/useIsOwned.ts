import { useEffect, useState } from 'react'
import type { StreamItem } from '../../core/catalog'
import { kindOfTmdbItem, type TmdbItem } from '../../core/discovery/tmdbItem'
import { useCatalog } from '../window/AppObjects'

type Title = Pick<TmdbItem, 'title' | 'media_type'> & Partial<Pick<TmdbItem, 'original_title'>>

/** Whether the user's lists hold a title of the metadata service; see `useOwnCopy`. */
export const useIsOwned = ({ title, media_type }: Title): boolean =>
  useOwnCopy({ title, media_type }) !== undefined

/**
 * What the user's lists have of a title of the metadata service, also under its original name if that is given. It is known
 * a moment after the title is drawn; all titles that are drawn together are one request. For observers: another list is
 * asked anew.
 */
export function useOwnCopy({ title, original_title, media_type }: Title): StreamItem | undefined {
  const { titles, edition } = useCatalog()
  const [found, setFound] = useState<{ title: string; item: StreamItem | undefined }>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: other items may hold the title
  useEffect(() => {
    let isWanted = true
    const find = (name = '') => titles.findTitle(kindOfTmdbItem({ media_type }), name).catch(() => null)
    void Promise.all([find(title), find(original_title)]).then(
      ([copy, original]) => isWanted && setFound({ title, item: copy ?? original ?? undefined }),
    )
    return () => {
      isWanted = false
    }
  }, [titles, edition, title, original_title, media_type])
  return found?.title === title ? found.item : undefined
}

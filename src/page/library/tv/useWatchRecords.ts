import { useEffect, useState } from 'react'
import { type StreamItem, streamItemKey, type WatchHistory } from '../../../core/catalog'
import { useAppObjects } from '../../window/AppObjects'

const nothing: readonly WatchHistory[] = []

/**
 * The watch history of an item, newest first, for observer components that show one item at a time. Kept up to date
 * while the item is watched; empty until loaded.
 */
export function useWatchRecords(item: StreamItem | undefined): readonly WatchHistory[] {
  const { device, catalog } = useAppObjects()
  const [known, know] = useState({ key: '', records: nothing })
  const key = item ? streamItemKey(item) : ''
  const providerId = item?.providerId ?? catalog.activeProviderId
  const { watchHistoryRevision } = catalog.recents
  // biome-ignore lint/correctness/useExhaustiveDependencies: read again when something was watched
  useEffect(() => {
    if (!key || providerId === undefined) return
    let isWanted = true
    device.data.findWatchHistoryForStream(key, providerId).then(
      records => isWanted && know({ key, records }),
      () => {},
    )
    return () => {
      isWanted = false
    }
  }, [device, key, providerId, watchHistoryRevision])
  return known.key === key ? known.records : nothing
}

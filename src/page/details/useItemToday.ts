import { useEffect, useState } from 'react'
import type { StreamItem } from '../../core/catalog'
import { useCatalog } from '../window/AppObjects'

/** The current version of a page's item, whose address an import may change while the page is open. */
export function useItemToday(opened: StreamItem): StreamItem {
  const catalog = useCatalog()
  const [item, setItem] = useState(opened)
  useEffect(() => {
    let kept = opened
    return catalog.followItem(
      () => kept,
      today => {
        kept = today
        setItem(today)
      },
    )
  }, [catalog, opened])
  return item
}

import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { VirtualGrid, VirtualList } from '../ui/lists'
import { useWidth } from '../ui/useWidth'
import styles from './CatalogueItems.module.css'
import type { CatalogueScreenProps } from './CatalogueScreen'

export interface GridShape {
  columns: number
  /** Width of a cell by its height. */
  aspectRatio: number
  /** Around all cells. */
  padding?: number
}

/** As many columns as keep the cells within a width. */
export const columnsOfWidth = (width: number, widestCell: number, gap = 8): number =>
  Math.max(1, Math.ceil((width + gap) / (widestCell + gap)))

type Props = Pick<
  CatalogueScreenProps,
  'screen' | 'tile' | 'row' | 'rowHeight' | 'gridShape' | 'emptyState'
> & {
  showsList: boolean
}

/** What the open tab holds, as a grid or a list of any length. */
export const CatalogueItems = observer((props: Props) => {
  const { screen, showsList, gridShape, emptyState } = props
  const place = useRef<HTMLDivElement>(null)
  const width = useWidth(() => place.current)
  const { items, traits, section } = screen
  const common = {
    items,
    label: `${screen.kind}_list`,
    onNearEnd: () => void section.loadMore(),
    nearEndPx: traits.nearEndPx,
  }
  return (
    <div ref={place} className={styles.place}>
      {width === 0 ? null : items.length === 0 ? (
        emptyState
      ) : showsList ? (
        <VirtualList key={`list ${screen.subject}`} {...common} itemSize={props.rowHeight}>
          {props.row}
        </VirtualList>
      ) : (
        <VirtualGrid key={`grid ${screen.subject}`} {...common} {...gridShape(width)}>
          {props.tile}
        </VirtualGrid>
      )}
    </div>
  )
})

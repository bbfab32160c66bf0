import { observer } from 'mobx-react-lite'
import { type ReactNode, useRef } from 'react'
import type { StreamItem } from '../../../core/catalog'
import type { TwoPaneMetrics } from '../../ui/frame'
import { type RenderItem, VirtualGrid, VirtualList } from '../../ui/lists'
import { CrossFade } from '../../ui/motion'
import { useWidth } from '../../ui/useWidth'
import styles from './CatalogItems.module.css'
import type { CatalogScreenState } from './CatalogScreenState'

export interface GridShape {
  columns: number
  /** Width of a cell by its height. */
  aspectRatio: number
  gap?: number
  /** Around all cells. */
  padding?: number
}

/** As many columns as keep the cells within a width. */
export const columnsOfWidth = (width: number, widestCell: number, gap = 8): number =>
  Math.max(1, Math.ceil((width + gap) / (widestCell + gap)))

/** The next page is there before a long fling comes to the end. */
const nearEndPx = 5000

export interface CatalogItemsProps {
  /** From `useCatalogScreen`. */
  screen: CatalogScreenState
  /** One cell of the grid. It has the whole cell; a function that stays the same isn't called again for nothing. */
  tile: RenderItem<StreamItem>
  /** One line of the list that tablets offer in place of the grid. */
  row: RenderItem<StreamItem>
  rowHeight: number
  /** The grid for a width of the list in pixels, on tablets also for the panes. */
  gridShape: (width: number, pane?: TwoPaneMetrics) => GridShape
  /** In place of the list when there is nothing in it, also while it loads. */
  emptyState: ReactNode
}

interface Props extends CatalogItemsProps {
  showsList: boolean
  /** Beside another pane. Elsewhere another subject fades in. */
  pane?: TwoPaneMetrics
}

/** What the open tab holds, as a grid or a list of any length. */
export const CatalogItems = observer((props: Props) => {
  const { screen, showsList, pane, gridShape, emptyState } = props
  const place = useRef<HTMLDivElement>(null)
  const width = useWidth(() => place.current)
  const { items, section } = screen
  const common = {
    items,
    label: `${screen.kind}_list`,
    onNearEnd: () => void section.loadMore(),
    nearEndPx,
    place: screen.placeInList(),
  }
  const content =
    items.length === 0 ? (
      <div
        key={`${section.isLoading}`}
        className={styles.empty}
        data-loading={section.isLoading || undefined}
      >
        {emptyState}
      </div>
    ) : showsList ? (
      <VirtualList key={`list ${screen.subject}`} {...common} itemSize={props.rowHeight}>
        {props.row}
      </VirtualList>
    ) : (
      <VirtualGrid key={`grid ${screen.subject}`} {...common} {...gridShape(width, pane)}>
        {props.tile}
      </VirtualGrid>
    )
  return (
    <div ref={place} className={styles.place} data-pane={pane && true}>
      {width > 0 &&
        (pane ? (
          content
        ) : (
          <CrossFade id={`${screen.subject} ${items.length > 0}`} ms={300} grow className={styles.layers}>
            {content}
          </CrossFade>
        ))}
    </div>
  )
})

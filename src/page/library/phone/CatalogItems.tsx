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
  /** Width of a cell divided by its height. */
  aspectRatio: number
  gap?: number
  /** Space around the whole grid. */
  padding?: number
}

/** The fewest columns whose cells are no wider than `widestCell`. */
export const columnsOfWidth = (width: number, widestCell: number, gap = 8): number =>
  Math.max(1, Math.ceil((width + gap) / (widestCell + gap)))

/** Distance from the end at which the next page is requested, so that it loads before a long fling gets there. */
const nearEndPx = 5000

export interface CatalogItemsProps {
  /** From `useCatalogScreen`. */
  screen: CatalogScreenState
  /** Renders one tile, which fills its grid cell. Keep the function stable to avoid unnecessary calls. */
  tile: RenderItem<StreamItem>
  /** Renders one row of the list view. Only tablets in landscape have this view, as an alternative to the grid. */
  row: RenderItem<StreamItem>
  rowHeight: number
  /** The grid's shape for a width in pixels. `pane` is set on tablets in landscape, where the grid is in a pane. */
  gridShape: (width: number, pane?: TwoPaneMetrics) => GridShape
  /** Shown instead of an empty list, also while it loads. */
  emptyState: ReactNode
}

interface Props extends CatalogItemsProps {
  showsList: boolean
  /** Set if the items are shown next to another pane. Otherwise, new contents fade in. */
  pane?: TwoPaneMetrics
}

/** The items of the open tab, as a grid or a list of any length. */
export const CatalogItems = observer((props: Props) => {
  const { screen, showsList, pane, gridShape, emptyState } = props
  const place = useRef<HTMLDivElement>(null)
  const width = useWidth(() => place.current)
  const { items, section } = screen
  const common = {
    items,
    label: `${screen.kind}_list`,
    onNearEnd: screen.loadMore,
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

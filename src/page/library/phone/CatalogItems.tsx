import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import type { TwoPaneMetrics } from '../../ui/frame'
import { VirtualGrid, VirtualList } from '../../ui/lists'
import { CrossFade } from '../../ui/motion'
import { useWidth } from '../../ui/useWidth'
import styles from './CatalogItems.module.css'
import type { CatalogScreenProps } from './CatalogScreen'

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

type Props = Pick<
  CatalogScreenProps,
  'screen' | 'tile' | 'row' | 'rowHeight' | 'gridShape' | 'emptyState'
> & {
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

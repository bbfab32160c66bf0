import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual'
import { observer } from 'mobx-react-lite'
import { type CSSProperties, type ReactNode, useCallback, useEffect, useLayoutEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { FocusNode, FocusNodePool, FocusScope, type KeyPress } from '../focus'
import { settleAwaitedFocus } from '../focus/FocusNode'
import { useWidth } from '../useWidth'
import { gridMove } from './gridMove'
import { type GridInsets, insetsOf } from './insets'
import styles from './VirtualCells.module.css'

/**
 * Renders an item. Pass the same function each time, with `useCallback`: then it is called again only if the item or an
 * observable that it reads has changed.
 */
export type RenderItem<Item> = (item: Item, index: number, node: FocusNode) => ReactNode

/**
 * The viewer's position in a list, as the index of the first visible item. Kept when the list is redrawn in another
 * layout.
 */
export interface ListPlace {
  firstInSight: number
}

export interface VirtualCellsProps<Item> {
  items: readonly Item[]
  /** Pass the node to the item's `FocusTarget`, so that the arrows can find it. */
  children: RenderItem<Item>
  /** The nodes of the items, if the screen needs to focus one: `nodes.nodeAt(500).focus()` also scrolls there. */
  nodes?: FocusNodePool
  /** The node of the whole list. Focusing it returns to the last focused item. */
  scope?: FocusNode
  label?: string
  gap?: number
  /** Space around all items. Leave enough for the glow of the focus. */
  padding?: number | GridInsets
  /** Called if an arrow finds no further item in that direction. By default, the arrow continues outside the list. */
  edges?: { [side in 'left' | 'right' | 'up' | 'down']?: (() => void) | undefined }
  /**
   * Called for keys that the focused item hasn't used, before an arrow moves the focus. Returns whether it has used the
   * key.
   */
  onKey?: (press: KeyPress, index: number) => boolean
  /**
   * What a held arrow does. With true, the default, it keeps moving and can leave the list. With `inside`, it keeps
   * moving, but stops at a side that has a handler in `edges` and doesn't call the handler: a user who holds an arrow
   * to get back to the first row wants to stay there. With false, Up and Down behave as with `inside`, but Left and
   * Right move only once for each press.
   */
  repeats?: boolean | 'inside'
  onNearEnd?: () => void
  nearEndPx?: number
  /**
   * The viewer's position in the list, which the list updates as they scroll. If `place` is replaced by another object,
   * the list scrolls to the position in the new one. Without `place`, the viewer may lose their position when the cells
   * change their layout.
   */
  place?: ListPlace
  className?: string
  style?: CSSProperties
}

interface Props<Item> extends VirtualCellsProps<Item> {
  across: number
  horizontal?: boolean
  lineSize: (line: number, scrollerWidth: number) => number
}

/** By this time, all tiles that were visible at first have faded in. */
const entranceMs = 1000

/** The basis of `VirtualGrid` and `VirtualList`: lines of cells, of which only the visible ones are on the page. */
export function VirtualCells<Item>(props: Props<Item>) {
  const { items, children, across, horizontal = false, gap = 8, padding = 12, repeats = true } = props
  const insets = insetsOf(padding)
  const [own] = useState(() => ({
    nodes: new FocusNodePool(props.label ?? 'list'),
    scope: new FocusNode(props.label ?? 'list'),
  }))
  const { nodes = own.nodes, scope = own.scope } = props
  const width = useWidth(() => scope.element)
  const lines = Math.ceil(items.length / across)

  // The focused line stays on the page wherever the viewer scrolls; otherwise the focus would be lost.
  const [keptLine, keepLine] = useState(-1)
  const rangeExtractor = useCallback(
    (range: Range) => {
      const drawn = defaultRangeExtractor(range)
      if (keptLine < 0 || keptLine >= range.count || drawn.includes(keptLine)) return drawn
      return [...drawn, keptLine].sort((a, b) => a - b)
    },
    [keptLine],
  )
  const virtualizer = useVirtualizer({
    count: width > 0 ? lines : 0,
    horizontal,
    gap,
    paddingStart: horizontal ? insets.left : insets.top,
    paddingEnd: horizontal ? insets.right : insets.bottom,
    overscan: 2,
    scrollPaddingStart: gap,
    getScrollElement: () => scope.element,
    estimateSize: line => props.lineSize(line, width),
    rangeExtractor,
  })
  const { place } = props
  const sizeOfFirst = props.lineSize(0, width)
  // biome-ignore lint/correctness/useExhaustiveDependencies: measured again when the cells change their size
  useLayoutEffect(() => {
    virtualizer.measure()
    if (!place || width === 0) return
    if (place.firstInSight === 0) scope.element?.scrollTo({ left: 0, top: 0, behavior: 'instant' })
    else virtualizer.scrollToIndex(Math.floor(place.firstInSight / across), { align: 'start' })
  }, [virtualizer, sizeOfFirst, across, width > 0, place])
  const followViewer = () => {
    const offset = (horizontal ? scope.element?.scrollLeft : scope.element?.scrollTop) ?? 0
    // A line no longer counts as the first visible one if only its edge is in sight.
    const line = virtualizer.getVirtualItemForOffset(offset + 2 * gap)?.index ?? 0
    // While the same line is first, the exact item is kept, so that rotating a tablet back and forth loses nothing.
    if (!place || Math.floor(place.firstInSight / across) === line) return
    // After a tablet is rotated, the list may be too short to scroll as far as this item. The position is kept all the
    // same, because the viewer still wants to be there.
    const isFurther = place.firstInSight > line * across
    if (isFurther && virtualizer.getTotalSize() - offset <= sizeInSight(scope.element, horizontal) + 1) return
    place.firstInSight = line * across
  }

  useEffect(() => {
    nodes.revealIndex = index => {
      if (index >= items.length || !scope.element) return false
      flushSync(() => keepLine(Math.floor(index / across)))
      return true
    }
    // The focus may have been requested for an item that has only now been added.
    queueMicrotask(settleAwaitedFocus)
    return () => (nodes.revealIndex = undefined)
  }, [nodes, scope, items.length, across])

  // Ends the entrance animations once the list is no longer new. Tiles that are scrolled into view later don't fade in.
  useEffect(() => {
    const timer = setTimeout(() => scope.element?.setAttribute('data-settled', ''), entranceMs)
    return () => clearTimeout(timer)
  }, [scope])

  const { onNearEnd, nearEndPx = 600 } = props
  const checkEnd = () => {
    const { element } = scope
    if (!onNearEnd || !element || items.length === 0 || width === 0 || element.clientHeight === 0) return
    const left = horizontal
      ? element.scrollWidth - element.clientWidth - element.scrollLeft
      : element.scrollHeight - element.clientHeight - element.scrollTop
    if (left < nearEndPx) onNearEnd()
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: the end may still be near after more items were added
  useEffect(checkEnd, [items.length, width])

  const onKey = (press: KeyPress): boolean => {
    const index = focusedIndex()
    if (index < 0) return false
    if (props.onKey?.(press, index)) return true
    const { key, phase } = press
    if (phase === 'up' || (key !== 'left' && key !== 'right' && key !== 'up' && key !== 'down')) return false
    const isHeld = phase === 'repeat'
    if (isHeld && !repeats && (key === 'left' || key === 'right')) return true
    const next = gridMove(index, key, { count: items.length, across, horizontal })
    if (next !== 'edge') {
      if (next !== index) nodes.nodeAt(next).focus()
      return true
    }
    const leave = props.edges?.[key]
    if (!isHeld || repeats === true) leave?.()
    return leave !== undefined
  }

  const size = horizontal ? 'width' : 'height'
  return (
    <FocusScope
      node={scope}
      open
      data-list
      onKey={onKey}
      className={`${styles.scroller} ${horizontal ? styles.horizontal : ''} ${props.className ?? ''}`}
      style={props.style}
      onScroll={() => {
        if (place) followViewer()
        checkEnd()
      }}
      onFocus={() => keepLine(Math.floor(focusedIndex() / across))}
    >
      <div className={styles.content} style={{ [size]: virtualizer.getTotalSize() }}>
        {virtualizer.getVirtualItems().map(line => (
          <div
            key={line.index}
            className={styles.line}
            style={{
              [size]: line.size,
              transform: horizontal ? `translateX(${line.start}px)` : `translateY(${line.start}px)`,
              gap,
              padding: horizontal
                ? `${insets.top}px 0 ${insets.bottom}px`
                : `0 ${insets.right}px 0 ${insets.left}px`,
              gridTemplateColumns: `repeat(${across}, minmax(0, 1fr))`,
            }}
          >
            {items.slice(line.index * across, (line.index + 1) * across).map((item, place) => {
              const index = line.index * across + place
              return (
                <Cell key={index} item={item} index={index} node={nodes.nodeAt(index)} render={children} />
              )
            })}
          </div>
        ))}
      </div>
    </FocusScope>
  )
}

function focusedIndex(): number {
  const cell = document.activeElement?.closest<HTMLElement>('[data-index]')
  return cell ? Number(cell.dataset.index) : -1
}

interface CellProps<Item> {
  item: Item
  index: number
  node: FocusNode
  render: RenderItem<Item>
}

const Cell = observer(<Item,>({ item, index, node, render }: CellProps<Item>) => (
  <div className={styles.cell} data-index={index}>
    {render(item, index, node)}
  </div>
)) as <Item>(props: CellProps<Item>) => ReactNode

const sizeInSight = (element: HTMLElement | null, horizontal: boolean) =>
  (horizontal ? element?.clientWidth : element?.clientHeight) ?? 0

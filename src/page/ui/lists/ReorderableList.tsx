import { type CSSProperties, type PointerEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import styles from './ReorderableList.module.css'

interface Props {
  /** Without duplicates. */
  items: readonly string[]
  rowHeight: number
  /** Spread `handle` on the element by which the row is dragged. */
  children: (item: string, handle: DragHandle) => ReactNode
  onReorder: (items: string[]) => void
}

export interface DragHandle {
  'data-drag': true
  onPointerDown(event: PointerEvent<HTMLElement>): void
  style: { touchAction: 'none'; cursor: 'grab' }
}

interface Drag {
  item: string
  /** Distance of the row from its original position. */
  offset: number
  /** The row was released and is sliding into its new position. */
  isSettling?: boolean
}

const settleMs = 160
/** A finger this close to an edge scrolls the list. */
const edgePx = 44

/** A short list that the user sorts by dragging its rows. */
export function ReorderableList({ items, rowHeight, children, onReorder }: Props) {
  const [drag, setDrag] = useState<Drag>()
  const list = useRef<HTMLDivElement>(null)
  const letGo = useRef<() => void>(undefined)
  // Cancels the drag if the items change, because the row is no longer where the finger picked it up.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the items change
  useEffect(() => () => letGo.current?.(), [items])

  const from = drag ? items.indexOf(drag.item) : -1
  const to = drag ? placeOf(from, drag.offset) : -1

  function placeOf(index: number, offset: number) {
    return Math.max(0, Math.min(items.length - 1, index + Math.round(offset / rowHeight)))
  }

  const start = (item: string) => (event: PointerEvent<HTMLElement>) => {
    if (!event.isPrimary || event.button !== 0 || drag) return
    event.stopPropagation()
    const scroller = list.current!
    const handle = event.currentTarget
    const index = items.indexOf(item)
    const startY = event.clientY + scroller.scrollTop
    let y = event.clientY
    let frame = 0

    const follow = () => {
      const { top, bottom } = scroller.getBoundingClientRect()
      const beyond = Math.min(0, y - top - edgePx) + Math.max(0, y - bottom + edgePx)
      if (beyond) scroller.scrollTop += beyond / 6
      setDrag({ item, offset: offset() })
      frame = requestAnimationFrame(follow)
    }
    // Stops at the first and last rows. Beyond them, the list would keep scrolling.
    const offset = () => {
      const [first, last] = [-index * rowHeight, (items.length - 1 - index) * rowHeight]
      return Math.min(last, Math.max(first, y + scroller.scrollTop - startY))
    }
    const stop = () => {
      cancelAnimationFrame(frame)
      handle.removeEventListener('pointermove', move)
      handle.removeEventListener('pointerup', drop)
      handle.removeEventListener('pointercancel', cancel)
      letGo.current = undefined
    }
    const cancel = () => {
      stop()
      setDrag(undefined)
    }
    const move = (event: globalThis.PointerEvent) => {
      y = event.clientY
    }
    const drop = () => {
      stop()
      const place = placeOf(index, offset())
      setDrag({ item, offset: (place - index) * rowHeight, isSettling: true })
      const timer = setTimeout(() => {
        letGo.current = undefined
        // Removes the row's offset before the new order is drawn; otherwise it would jump by the same distance again.
        flushSync(() => setDrag(undefined))
        if (place !== index) onReorder(items.toSpliced(index, 1).toSpliced(place, 0, item))
      }, settleMs)
      letGo.current = () => {
        clearTimeout(timer)
        letGo.current = undefined
        setDrag(undefined)
      }
    }
    handle.setPointerCapture(event.pointerId)
    handle.addEventListener('pointermove', move)
    handle.addEventListener('pointerup', drop)
    handle.addEventListener('pointercancel', cancel)
    letGo.current = cancel
    follow()
  }

  const shiftOf = (index: number) => {
    if (!drag || index === from) return drag?.offset ?? 0
    if (index > from && index <= to) return -rowHeight
    return index < from && index >= to ? rowHeight : 0
  }

  return (
    <div
      ref={list}
      className={styles.list}
      style={{ '--row-height': `${rowHeight}px` } as CSSProperties}
      data-dragging={drag !== undefined || undefined}
    >
      {items.map((item, index) => (
        <div
          key={item}
          className={styles.row}
          data-dragged={drag?.item === item || undefined}
          data-settling={drag?.isSettling || undefined}
          style={{ transform: drag && `translateY(${shiftOf(index)}px)` }}
        >
          {children(item, {
            'data-drag': true,
            onPointerDown: start(item),
            style: { touchAction: 'none', cursor: 'grab' },
          })}
        </div>
      ))}
    </div>
  )
}

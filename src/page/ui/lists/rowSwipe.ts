import type { PointerEvent } from 'react'

export interface RowSwipeOptions {
  toward: 'left' | 'right'
  onSwiped: () => void
  removes?: boolean
}

/** Smaller movements count as a tap. */
const slopPx = 10
/** A released row counts as swiped beyond this share of its width, or above this speed. */
const enoughShare = 0.4
const enoughSpeedPxPerMs = 0.7
const slideMs = 200

function closeGap(place: HTMLElement, then: () => void) {
  const height = [`${place.offsetHeight}px`, '0px']
  place.animate({ height }, { duration: slideMs, easing: 'ease-out', fill: 'forwards' }).onfinish = then
}

/** Handlers for a row that follows the finger sideways. */
export function rowSwipe(options: { readonly current: RowSwipeOptions }) {
  let start: { x: number; y: number; at: number; id: number } | undefined
  let moved = 0

  const slide = (row: HTMLElement, to: string, then?: () => void) => {
    const animation = row.animate(
      { translate: [row.style.translate, to] },
      { duration: slideMs, easing: 'ease-out' },
    )
    row.style.translate = to
    animation.onfinish = () => {
      if (then) return then()
      // The finger may already be moving the row again.
      if (!moved) delete row.dataset.moved
    }
  }

  const end = ({ currentTarget: row, timeStamp, type }: PointerEvent<HTMLElement>) => {
    if (!start) return
    const { toward, onSwiped, removes } = options.current
    const distance = moved
    const speed = distance / Math.max(1, timeStamp - start.at)
    start = undefined
    moved = 0
    if (!distance) return
    // If the browser cancels the touch, it doesn't count as a swipe.
    const isSwiped =
      type === 'pointerup' && (distance > row.offsetWidth * enoughShare || speed > enoughSpeedPxPerMs)
    if (isSwiped && removes) {
      return slide(row, toward === 'left' ? '-100%' : '100%', () => closeGap(row.parentElement!, onSwiped))
    }
    slide(row, '0px')
    if (isSwiped) onSwiped()
  }

  return {
    onPointerDown({ isPrimary, button, clientX: x, clientY: y, timeStamp: at, pointerId: id }: PointerEvent) {
      if (isPrimary && button === 0) start = { x, y, at, id }
    },
    onPointerMove({ currentTarget: row, clientX, clientY, pointerId }: PointerEvent<HTMLElement>) {
      if (!start || pointerId !== start.id) return
      const sign = options.current.toward === 'left' ? -1 : 1
      const way = (clientX - start.x) * sign
      if (!moved) {
        if (Math.abs(clientY - start.y) > Math.max(slopPx, way)) start = undefined
        if (way < slopPx || !start) return
        // From here on the row captures the finger, so that its content receives neither a tap nor a long press.
        row.setPointerCapture(pointerId)
        row.dataset.moved = ''
      }
      moved = Math.max(1, way - slopPx)
      row.style.translate = `${sign * moved}px`
    },
    onPointerUp: end,
    onPointerCancel: end,
  }
}

import { useEffect, useState, type WheelEvent } from 'react'
import { windowLayout } from '../../window/layout'
import { Icon } from '../icons/Icon'
import { dragRow } from './dragRow'
import styles from './MouseRows.module.css'
import { scrollerAround, turnRow } from './rows'

/** The row under the mouse, where to draw its arrows, and whether there is more to see at either end. */
interface PointedRow {
  row: HTMLElement
  middle: number
  left: number
  right: number
  hasBefore: boolean
  hasAfter: boolean
}

/** Lets the mouse scroll any row, by dragging it as with a finger, or with arrows at both ends. */
export const MouseRows = () => {
  const [pointed, setPointed] = useState<PointedRow>()
  useEffect(() => followMouse(setPointed), [])
  if (!pointed) return null
  const { row, middle: top, left, right, hasBefore, hasAfter } = pointed
  // Lets the wheel scroll the row and the page even if the mouse is over an arrow.
  const passOn = ({ deltaX, deltaY }: WheelEvent) => {
    row.scrollBy({ left: deltaX })
    scrollerAround(row, 'y')?.scrollBy({ top: deltaY })
  }
  return (
    <div className={styles.arrows} onWheel={passOn}>
      <div
        data-turn="back"
        aria-disabled={!hasBefore}
        style={{ top, left }}
        onClick={() => turnRow(row, false)}
      >
        <Icon name="chevronLeft" size={24} />
      </div>
      <div
        data-turn="on"
        aria-disabled={!hasAfter}
        style={{ top, left: right }}
        onClick={() => turnRow(row, true)}
      >
        <Icon name="chevronRight" size={24} />
      </div>
    </div>
  )
}

const isArrow = (target: EventTarget | null) =>
  target instanceof Element && target.closest('[data-turn]') !== null

/**
 * Reports the row under the mouse, and lets the mouse drag it. Reports none on a TV, where the pointer just rests
 * somewhere.
 */
function followMouse(show: (row: PointedRow | undefined) => void) {
  const listening = new AbortController()
  const { signal } = listening
  const options = { signal, capture: true, passive: true }
  let row: HTMLElement | undefined
  let last: EventTarget | null = null
  const look = () => show(row && pointedRow(row))
  const hide = () => {
    last = null
    if (row) show(undefined)
    row = undefined
  }
  // Lets styles highlight what is under the mouse. Not used for a finger, which would leave the highlight behind.
  const mark = (isMouse: boolean) => document.documentElement.toggleAttribute('data-mouse', isMouse)
  const onMove = ({ target, pointerType, buttons, movementX, movementY }: PointerEvent) => {
    // Browsers also report moves when something changes under a resting mouse.
    if (pointerType === 'mouse' && !(movementX || movementY)) return
    if (!mark(pointerType === 'mouse' && !windowLayout.isTvDevice) || buttons) return hide()
    if (target === last || isArrow(target)) return
    last = target
    const before = row
    row = scrollerAround(target as Element, 'x')
    if (row !== before) look()
  }
  const onDown = (event: PointerEvent) => {
    if (isArrow(event.target)) return
    if (event.pointerType !== 'mouse') mark(false)
    hide()
    dragRow(event)
  }
  const onScroll = ({ target }: Event) => {
    if (target === row) look()
    else if (row && (target as Node).contains(row)) hide()
  }
  window.addEventListener('pointermove', onMove, options)
  window.addEventListener('pointerdown', onDown, options)
  window.addEventListener('scroll', onScroll, options)
  window.addEventListener('wheel', hide, options)
  const rest = () => {
    mark(false)
    hide()
  }
  for (const end of ['keydown', 'resize']) window.addEventListener(end, rest, options)
  document.documentElement.addEventListener('mouseleave', hide, { signal })
  return () => {
    listening.abort()
    rest()
  }
}

/** Distance from the ends of the row to the centres of the arrows, in pixels. */
const beside = 28

function pointedRow(row: HTMLElement): PointedRow {
  const box = row.getBoundingClientRect()
  // Centre of the visible part.
  const middle = (Math.max(0, box.top) + Math.min(innerHeight, box.bottom)) / 2
  const left = Math.max(0, box.left) + beside
  const right = Math.min(innerWidth, box.right) - beside
  // Whether this end of the row is visible. Something else, such as a bar, may cover it.
  const isInSight = (x: number) => {
    const top = document.elementsFromPoint(x, middle).find(each => !isArrow(each))
    return top !== undefined && row.contains(top)
  }
  return {
    row,
    middle,
    left,
    right,
    hasBefore: row.scrollLeft > 1 && isInSight(left),
    hasAfter: row.scrollLeft < row.scrollWidth - row.clientWidth - 1 && isInSight(right),
  }
}

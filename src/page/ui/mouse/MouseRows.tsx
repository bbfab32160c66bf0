import { useEffect, useState, type WheelEvent } from 'react'
import { useDeviceLayout } from '../../window/layout'
import { Icon } from '../icons/Icon'
import { dragRow } from './dragRow'
import styles from './MouseRows.module.css'
import { scrollerAround, turnRow } from './rows'

/** A row under the mouse, and whether there is more at its ends. */
interface PointedRow {
  row: HTMLElement
  middle: number
  left: number
  right: number
  hasBefore: boolean
  hasAfter: boolean
}

/** What a finger does by itself: rows can be dragged with the mouse, and turned with arrows at both ends. */
export const MouseRows = () => {
  const { tvLayout } = useDeviceLayout()
  const [pointed, setPointed] = useState<PointedRow>()
  useEffect(() => followMouse(setPointed, tvLayout), [tvLayout])
  if (!pointed) return null
  const { row, middle: top, left, right, hasBefore, hasAfter } = pointed
  // The page goes on scrolling under them.
  const passOn = ({ deltaX, deltaY }: WheelEvent) => {
    row.scrollBy({ left: deltaX })
    scrollerAround(row, 'y')?.scrollBy({ top: deltaY })
  }
  return (
    <div className={styles.arrows} onWheel={passOn}>
      {hasBefore && (
        <div data-turn="back" style={{ top, left }} onClick={() => turnRow(row, false)}>
          <Icon name="chevronLeft" size={24} />
        </div>
      )}
      {hasAfter && (
        <div data-turn="on" style={{ top, left: right }} onClick={() => turnRow(row, true)}>
          <Icon name="chevronRight" size={24} />
        </div>
      )}
    </div>
  )
}

const isArrow = (target: EventTarget | null) =>
  target instanceof Element && target.closest('[data-turn]') !== null

/** Tells of the row under the mouse. A TV's pointer only lies somewhere. */
function followMouse(show: (row: PointedRow | undefined) => void, isTv: boolean) {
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
  // Styles then light what lies under it. A finger would leave that behind.
  const mark = (isMouse: boolean) => document.documentElement.toggleAttribute('data-mouse', isMouse)
  const onMove = ({ target, pointerType, buttons, movementX, movementY }: PointerEvent) => {
    if (!mark(pointerType === 'mouse' && !isTv) || buttons) return hide()
    // Browsers also tell of moves that are none, when something changes under a resting mouse.
    if (target === last || isArrow(target) || !(movementX || movementY)) return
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
  for (const end of ['wheel', 'keydown', 'resize']) window.addEventListener(end, hide, options)
  document.documentElement.addEventListener('mouseleave', hide, { signal })
  return () => {
    listening.abort()
    mark(false)
    hide()
  }
}

/** Air between the arrows and the ends of the row, from their middle. */
const beside = 28

function pointedRow(row: HTMLElement): PointedRow {
  const box = row.getBoundingClientRect()
  // Of the part that the window shows.
  const middle = (Math.max(0, box.top) + Math.min(innerHeight, box.bottom)) / 2
  const left = Math.max(0, box.left) + beside
  const right = Math.min(innerWidth, box.right) - beside
  // A bar may lie over this end.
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

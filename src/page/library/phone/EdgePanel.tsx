import { type CSSProperties, type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react'
import { type Curve, isMotionReduced, progressOn, useLingering } from '../../ui/motion'
import styles from './EdgePanel.module.css'

export interface EdgePanelPlace {
  edge: 'top' | 'bottom' | 'right'
  /** Height in pixels, or width if the edge is on the right. */
  size: number
}

interface Props {
  place: EdgePanelPlace
  /** The panel's content. When it becomes empty, the panel slides out, still showing the last content. */
  content: ReactNode
  children: ReactNode
}

const slideMs = 400
const slideCurve: Curve = [0.165, 0.84, 0.44, 1]

/** Shows a panel that slides in at one edge, and makes room for it next to `children`. */
export const EdgePanel = ({ place: { edge, size }, content, children }: Props) => {
  const place = useRef<HTMLDivElement>(null)
  const { shown, leaving } = useLingering(content || undefined, slideMs)
  const isOpen = shown !== undefined && !leaving
  useListBelow(place, edge, edge === 'top' && isOpen ? size : 0)
  return (
    <div
      ref={place}
      className={styles.place}
      data-edge={edge}
      data-open={isOpen || undefined}
      style={{ '--size': `${size}px` } as CSSProperties}
    >
      <div className={styles.main}>{children}</div>
      <div className={styles.panel} inert={leaving}>
        <div className={styles.content}>{shown}</div>
      </div>
    </div>
  )
}

/**
 * When a panel opens at the top, moves the content down to make room, and scrolls the list by the same distance, so
 * that the tapped item stays under the finger for a second tap. Scrolls less if the item would otherwise disappear
 * above the list's upper edge. Closing the panel reverses both. Doesn't scroll if the panel is at another edge because
 * the window was rotated: the list then changes its layout, and restores the viewer's position itself.
 */
function useListBelow(place: RefObject<HTMLDivElement | null>, edge: EdgePanelPlace['edge'], room: number) {
  const lastEdge = useRef(edge)
  const scrolledAlong = useRef(0)
  const shownRoom = useRef(0)
  useLayoutEffect(() => {
    const element = place.current
    const list = element?.querySelector<HTMLElement>('[data-list]')
    const from = shownRoom.current
    const isMoved = lastEdge.current !== edge
    lastEdge.current = edge
    if (!element || from === room) return
    const along = isMoved ? 0 : room > 0 ? roomAbove(list, room) : -scrolledAlong.current
    scrolledAlong.current = Math.max(0, along)
    const begin = list?.scrollTop ?? 0
    const show = (part: number) => {
      shownRoom.current = from + (room - from) * part
      element.style.setProperty('--room-above', `${shownRoom.current}px`)
      if (along) list?.scrollTo({ top: begin + along * part, behavior: 'instant' })
    }
    if (isMoved || isMotionReduced()) return show(1)
    const start = performance.now()
    let frame = requestAnimationFrame(function step(now) {
      const part = progressOn(slideCurve, (now - start) / slideMs)
      show(part)
      if (part < 1) frame = requestAnimationFrame(step)
    })
    return () => cancelAnimationFrame(frame)
  }, [place, edge, room])
}

/** How far the list can scroll, up to `room`, before the chosen item reaches the list's upper edge. */
function roomAbove(list: HTMLElement | null | undefined, room: number): number {
  const chosen = list?.querySelector('[aria-current=true]')
  if (!list || !chosen) return 0
  const air = 8
  return Math.max(
    0,
    Math.min(room, chosen.getBoundingClientRect().top - list.getBoundingClientRect().top - air),
  )
}

/*
 * Measures the content before the browser paints and sets its CSS zoom, again after each render
 * and whenever the room changes size.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import styles from './ShrinkToFit.module.css'

/** Scales its content down to fit, but never below `smallest` (0.6 is 60 %). Larger content overflows. */
export function ShrinkToFit({ children, smallest = 0.6 }: { children: ReactNode; smallest?: number }) {
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const room = place.current!
    const content = room.firstElementChild as HTMLElement
    const shrink = () => {
      // Removes the previous zoom first, so that the content is measured at full size and can grow
      // back.
      content.style.zoom = '1'
      const share = Math.min(
        room.clientWidth / content.scrollWidth,
        room.clientHeight ? room.clientHeight / content.scrollHeight : 1,
      )
      // Rounds down, 0.876 to 0.87, because rounding up could overflow.
      if (share < 1) content.style.zoom = String(Math.max(smallest, Math.floor(share * 100) / 100))
    }
    shrink()
    const observer = new ResizeObserver(shrink)
    observer.observe(room)
    return () => observer.disconnect()
  })
  return (
    <div ref={place} className={styles.room}>
      <div className={styles.content}>{children}</div>
    </div>
  )
}

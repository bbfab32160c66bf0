import { useLayoutEffect, useRef } from 'react'
import type { FocusNode } from '../focus'
import styles from './SlidingMarker.module.css'

interface Props {
  /**
   * The segment to mark. It has to be in the same positioned element as the marker. If undefined, the marker is hidden.
   */
  behind: FocusNode | undefined
}

/** The golden pill that slides between the segments of a switch or mode bar. Render it after the segments. */
export function SlidingMarker({ behind }: Props) {
  const marker = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const segment = behind?.element
    if (!segment) return
    const measure = () => {
      marker.current!.style.left = `${segment.offsetLeft}px`
      marker.current!.style.width = `${segment.offsetWidth}px`
    }
    measure()
    const observer = new ResizeObserver(measure)
    for (const element of segment.parentElement!.children) observer.observe(element)
    return () => observer.disconnect()
  }, [behind])
  return <i ref={marker} className={styles.marker} hidden={!behind} />
}

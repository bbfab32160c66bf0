import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { formatCount } from '../../window/language'
import { curves, isMotionReduced, progressOn } from '../motion'
import styles from './CountUpLabel.module.css'

const durationMs = 700

/** A number that counts from its former value to the new one, at first from 0. */
export const CountUpLabel = observer(
  ({ value, color, suffix = '' }: { value: number; color: string; suffix?: string }) => {
    const [shown, show] = useState(0)
    const former = useRef(0)
    useEffect(() => {
      const start = former.current
      former.current = value
      if (isMotionReduced()) {
        show(value)
        return
      }
      const begin = performance.now()
      let frame = requestAnimationFrame(function count(now) {
        const part = progressOn(curves.easeOutCubic, (now - begin) / durationMs)
        show(Math.round(start + (value - start) * part))
        if (part < 1) frame = requestAnimationFrame(count)
      })
      return () => cancelAnimationFrame(frame)
    }, [value])
    return (
      <div className={styles.label} style={{ color: `color-mix(in srgb, ${color} 75%, transparent)` }}>
        {formatCount(shown)}
        {suffix}
      </div>
    )
  },
)

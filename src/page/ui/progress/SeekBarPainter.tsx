import { useLayoutEffect, useRef } from 'react'
import { useWidth } from '../useWidth'
import { paintSeekBar } from './paintSeekBar'
import styles from './SeekBarPainter.module.css'

interface Props {
  /** The share that has been played. */
  progress: number
  thumbScale: number
  trackThickness: number
}

const height = 18
/** The glow reaches beyond the bar itself. */
const bleed = 24

/** Draws the player's seek bar over the width it is given; painted only when one of its values changes. */
export function SeekBarPainter({ progress, thumbScale, trackThickness }: Props) {
  const place = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const width = useWidth(() => place.current)
  useLayoutEffect(() => {
    const element = canvas.current!
    const scale = window.devicePixelRatio
    element.width = (width + 2 * bleed) * scale
    element.height = (height + 2 * bleed) * scale
    const context = element.getContext('2d')!
    context.setTransform(scale, 0, 0, scale, bleed * scale, bleed * scale)
    const accent = getComputedStyle(element).getPropertyValue('--accent')
    paintSeekBar(context, { width, height }, { progress, thumbScale, trackThickness, accent })
  }, [width, progress, thumbScale, trackThickness])
  return (
    <div ref={place} className={styles.bar} style={{ height }}>
      <canvas
        ref={canvas}
        style={{ top: -bleed, left: -bleed, width: width + 2 * bleed, height: height + 2 * bleed }}
      />
    </div>
  )
}

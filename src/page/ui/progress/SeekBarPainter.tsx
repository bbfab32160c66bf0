import type { CSSProperties } from 'react'
import styles from './SeekBarPainter.module.css'

interface Props {
  /** Share that has been played, 0 to 1. */
  progress: number
  thumbScale: number
  trackThickness: number
}

/** Space for half the thumb at each end of the track, in pixels. */
export const seekBarInset = 7

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most))

/**
 * Draws the player's seek bar over the available width: the track, the glowing played part, and the thumb at its end.
 * The glow is a masked gradient, because redrawing a blur four times a second would hold up everything else.
 */
export const SeekBarPainter = ({ progress, thumbScale, trackThickness }: Props) => {
  const played = clamp(progress, 0, 1)
  const look = {
    '--inset': `${seekBarInset}px`,
    '--thickness': `${clamp(trackThickness, 1, 8)}px`,
    '--thumb-scale': clamp(thumbScale, 0.5, 2),
  } as CSSProperties
  return (
    <div className={styles.bar} style={look}>
      <div className={styles.length}>
        <div className={styles.track} />
        {played > 0.0001 && (
          <div className={styles.played} style={{ width: `${played * 100}%` }}>
            <div className={styles.glow} />
            <div className={styles.line} />
          </div>
        )}
        <div className={styles.reached} style={{ transform: `translateX(${played * 100}%)` }}>
          <div className={styles.thumb} />
        </div>
      </div>
    </div>
  )
}

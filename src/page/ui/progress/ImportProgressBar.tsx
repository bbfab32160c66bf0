import { type CSSProperties, useRef } from 'react'
import { useWidth } from '../useWidth'
import styles from './ImportProgressBar.module.css'

interface Props {
  /** 0 to 1. */
  value: number
  color: string
  compact?: boolean
  /** With `endColor`, a gradient of two colours instead of the usual three. */
  startColor?: string
  endColor?: string
}

const usualStart = '#00d4ff'
const usualMiddle = '#9b59ff'

/** A progress bar with a light that pulses at its front while it grows. */
export function ImportProgressBar({ value, color, compact = false, startColor, endColor }: Props) {
  const place = useRef<HTMLDivElement>(null)
  const width = useWidth(() => place.current)
  const share = Math.max(0, Math.min(value, 1))
  const gradient = startColor && endColor ? [startColor, endColor] : [usualStart, usualMiddle, color]
  const style = {
    '--share': share,
    '--gradient': `linear-gradient(90deg, ${gradient.join()})`,
    '--front': frontColor(share, color, startColor, endColor),
  } as CSSProperties
  return (
    <div
      ref={place}
      role="progressbar"
      aria-valuenow={Math.round(share * 100)}
      className={`${styles.bar} ${compact ? styles.compact : ''}`}
      style={style}
    >
      <div className={styles.track}>
        <div className={styles.fill} />
      </div>
      {share < 1 && share * width > 4 && <div className={styles.front} />}
    </div>
  )
}

/** The colour of the light at the front of the bar. It runs through the gradient's colours as the value grows. */
function frontColor(share: number, color: string, startColor?: string, endColor = color): string {
  if (startColor) return blend(startColor, endColor, share)
  return share <= 0.5 ? blend(usualStart, usualMiddle, share * 2) : blend(usualMiddle, color, share * 2 - 1)
}

const blend = (from: string, to: string, share: number) =>
  `color-mix(in srgb, ${to} ${share * 100}%, ${from})`

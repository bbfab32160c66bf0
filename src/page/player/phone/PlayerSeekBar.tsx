import { type PointerEvent, useState } from 'react'
import { SeekBarPainter } from '../../ui/progress'
import { seekBarInset } from '../../ui/progress/SeekBarPainter'
import styles from './PlayerSeekBar.module.css'

interface Props {
  /** Played share, 0 to 1. */
  value: number
  /** Called with a position from 0 to 1. Omitted if seeking isn't possible. */
  onSeek?: (fraction: number) => void
  /** Called when the viewer presses or releases the bar. */
  onHoldChange: (held: boolean) => void
}

const clamped = (fraction: number) => Math.min(1, Math.max(0, fraction))

function fractionAt(x: number, width: number): number {
  const length = width - 2 * seekBarInset
  return length > 0 ? clamped((x - seekBarInset) / length) : 0
}

/** Seeks while the viewer is still dragging. The thumb shows the position reported by the player, not the pointer's. */
export const PlayerSeekBar = ({ value, onSeek, onHoldChange }: Props) => {
  const [active, setActive] = useState(false)
  const seekTo = ({ clientX, currentTarget }: PointerEvent<HTMLElement>) => {
    const { left, width } = currentTarget.getBoundingClientRect()
    onSeek?.(fractionAt(clientX - left, width))
  }
  const hold = (held: boolean) => {
    setActive(held)
    onHoldChange(held)
  }
  const release = () => hold(false)
  const bar = (
    <SeekBarPainter progress={value} thumbScale={active ? 1.15 : 1} trackThickness={active ? 3.25 : 1.75} />
  )
  if (!onSeek) return bar
  return (
    <div
      className={styles.bar}
      role="slider"
      aria-label="Posición"
      aria-valuenow={Math.round(clamped(value) * 100)}
      onPointerDown={event => {
        if (event.button !== 0) return
        event.currentTarget.setPointerCapture(event.pointerId)
        hold(true)
        seekTo(event)
      }}
      onPointerMove={event => active && seekTo(event)}
      onPointerUp={release}
      onPointerCancel={release}
    >
      {bar}
    </div>
  )
}

import type { CSSProperties } from 'react'
import { type FocusNode, FocusTarget, type KeyHandler } from '../focus'
import styles from './TvDialogButton.module.css'

interface Props {
  label: string
  /** If absent, the button is disabled: it can still have the focus, but handles no keys. */
  onSelect?: () => void
  primary?: boolean
  /** Colour of the primary button; the accent by default. */
  color?: string
  node?: FocusNode
  /** Called for every key except OK. */
  onKey?: KeyHandler
}

/** A button in the group filter dialogs. Holding OK presses it only once. */
export function TvDialogButton({ label, onSelect, primary = false, color, node, onKey }: Props) {
  return (
    <FocusTarget
      node={node}
      label={`dialog_${label}`}
      onSelect={onSelect}
      selectKeys={({ key }) => key === 'ok'}
      onKey={press => onSelect !== undefined && press.key !== 'ok' && (onKey?.(press) ?? false)}
      disabled={!onSelect}
      className={`${styles.button} ${primary ? styles.primary : ''}`}
      style={color ? ({ '--own': color } as CSSProperties) : undefined}
    >
      {label}
    </FocusTarget>
  )
}

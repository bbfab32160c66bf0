import type { CSSProperties } from 'react'
import { type FocusNode, FocusTarget, type KeyHandler } from '../focus'
import styles from './TvDialogButton.module.css'

interface Props {
  label: string
  /** Absent: disabled. It can still be focused, but leaves all keys to what is around. */
  onSelect?: () => void
  primary?: boolean
  /** Of the primary button; the accent when absent. */
  color?: string
  node?: FocusNode
  /** Every key but OK. */
  onKey?: KeyHandler
}

/** An action of the group filter dialogs. Holding OK presses it once. */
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

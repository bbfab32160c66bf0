import type { ReactNode } from 'react'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './KeyHintBar.module.css'

export interface KeyHint {
  label: string
  /** The key to press, drawn as a key cap. */
  keyLabel?: string
  /** Shown if there is no `keyLabel`. */
  icon?: IconName
}

const usualHints: KeyHint[] = [
  { label: 'Navegar', icon: 'unfold' },
  { label: 'Cambiar panel', icon: 'swap' },
  { label: 'Abrir', icon: 'successOutline' },
  { label: 'Volver', icon: 'back' },
]

interface Props {
  hints?: readonly KeyHint[]
  /** Shown at the right end of the bar. */
  children?: ReactNode
}

/** Shows along the bottom edge what the remote's keys do right now; the usual keys by default. */
export const KeyHintBar = ({ hints = [], children }: Props) => (
  <div className={styles.bar}>
    {(hints.length > 0 ? hints : usualHints).map(({ label, keyLabel, icon }) => (
      <span key={`${label}${keyLabel}`} className={styles.hint}>
        {keyLabel ? <b className={styles.key}>{keyLabel}</b> : icon && <Icon name={icon} size={12} />}
        {label}
      </span>
    ))}
    {children && <div className={styles.end}>{children}</div>}
  </div>
)

/** A single key and what it does, for places without a bar. */
export const KeyHintChip = ({ keyLabel, label }: { keyLabel: string; label: string }) => (
  <span className={styles.chip}>
    <b className={styles.chipKey}>{keyLabel}</b>
    {label}
  </span>
)

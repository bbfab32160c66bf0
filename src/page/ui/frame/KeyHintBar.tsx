import type { ReactNode } from 'react'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './KeyHintBar.module.css'

export interface KeyHint {
  label: string
  /** The key to press, drawn as a key cap. */
  keyLabel?: string
  /** Where there is no key to name. */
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
  /** At the other end of the bar. */
  children?: ReactNode
}

/** What the remote's keys do right now, along the bottom edge. Without hints of its own it shows the usual ones. */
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

/** One key with what it does, where there is no bar. */
export const KeyHintChip = ({ keyLabel, label }: { keyLabel: string; label: string }) => (
  <span className={styles.chip}>
    <b className={styles.chipKey}>{keyLabel}</b>
    {label}
  </span>
)

import type { ReactNode } from 'react'
import { type FocusNode, FocusTarget } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './TvDetailsButton.module.css'

export type TvActionButtonVariant = 'primary' | 'secondary'

interface Props {
  node: FocusNode
  onSelect: () => void
  icon?: IconName
  label?: string
  /** Replaces icon and label. */
  children?: ReactNode
  variant?: TvActionButtonVariant
  /** True while the option it controls is on. The button is then pink. */
  active?: boolean
  enabled?: boolean
  /** Looks disabled but can be pressed, so that `onSelect` can explain why the action isn't available. */
  faded?: boolean
  width?: number
  padding?: string
}

/** A button on a title's page on the TV. When disabled, it can still have the focus but handles no keys. */
export function TvDetailsButton({
  node,
  onSelect,
  icon,
  label,
  children,
  variant = 'secondary',
  active = false,
  enabled = true,
  faded = false,
  width,
  padding = '10px 16px',
}: Props) {
  const look = variant === 'primary' ? styles.primary : active ? styles.active : styles.secondary
  return (
    <FocusTarget
      node={node}
      onSelect={onSelect}
      disabled={!enabled}
      className={`${styles.button} ${look}`}
      data-faded={faded || undefined}
      style={{ width, padding }}
    >
      {children ?? (
        <>
          {icon && <Icon name={icon} size={16} />}
          <span className={styles.label}>{label}</span>
        </>
      )}
    </FocusTarget>
  )
}

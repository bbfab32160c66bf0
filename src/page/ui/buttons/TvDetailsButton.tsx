import type { CSSProperties, ReactNode } from 'react'
import { type FocusNode, FocusTarget, onKeys } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './TvDetailsButton.module.css'

export type TvActionButtonVariant = 'primary' | 'secondary'

interface Props {
  node: FocusNode
  onSelect: () => void
  icon?: IconName
  label?: string
  /** In place of icon and label. */
  children?: ReactNode
  variant?: TvActionButtonVariant
  /** What it switches is on: pink. */
  active?: boolean
  enabled?: boolean
  width?: number
  /** Below 9 the text is smaller too. */
  radius?: number
  padding?: string
  iconSize?: number
  accentColor?: string
  borderColor?: string
  /** Also for Back and Escape. */
  onLeft?: () => void
  onRight?: () => void
  onDown?: () => void
  upTarget?: FocusNode
}

/** The buttons of a title's page on the TV. Disabled it can still hold the focus, but uses no key. */
export function TvDetailsButton({
  node,
  onSelect,
  icon,
  label,
  children,
  variant = 'secondary',
  active = false,
  enabled = true,
  width,
  radius = 9,
  padding = '10px 16px',
  iconSize = radius >= 9 ? 16 : 15,
  accentColor,
  borderColor,
  ...ways
}: Props) {
  const { onLeft, onRight, onDown, upTarget } = ways
  const keys = onKeys({
    left: onLeft,
    escape: onLeft,
    back: onLeft,
    right: onRight,
    down: onDown,
    up: upTarget && (() => upTarget.focus()),
  })
  const look = variant === 'primary' ? styles.primary : active ? styles.active : styles.secondary
  return (
    <FocusTarget
      node={node}
      onSelect={onSelect}
      onKey={press => enabled && keys(press)}
      disabled={!enabled}
      className={`${styles.button} ${look}`}
      style={
        {
          width,
          padding,
          borderRadius: radius,
          fontSize: radius >= 9 ? 12 : 11,
          '--own-accent': accentColor,
          '--own-border': borderColor,
        } as CSSProperties
      }
    >
      {children ?? (
        <>
          {icon && <Icon name={icon} size={iconSize} />}
          <span className={styles.label}>{label}</span>
        </>
      )}
    </FocusTarget>
  )
}

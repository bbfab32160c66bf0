import type { ReactNode } from 'react'
import { useDeviceLayout } from '../../window/layout'
import { type FocusNode, type KeyHandler, TvFocusHighlight, type TvFocusIntensity } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import { ProgressRing } from '../states/ProgressRing'
import styles from './FormActionButton.module.css'

export type TvButtonVariant = 'filled' | 'outlined'

interface FormActionButtonProps {
  label: string
  icon?: IconName
  /** Replaces the icon. */
  leading?: ReactNode
  /** If undefined, the button is disabled. */
  onSelect: (() => void) | undefined
  variant?: TvButtonVariant
  /** Disables the button and shows a progress ring instead of its label. */
  busy?: boolean
  node?: FocusNode
  autofocus?: boolean
  /** With `soft`, the focused button also scrolls to 30 % of the way down the visible area. */
  intensity?: TvFocusIntensity
  onKey?: KeyHandler
}

/** Full-width button for forms, sign-in and dialogs. */
export const FormActionButton = ({
  label,
  icon,
  leading = icon && <Icon name={icon} size="var(--icon)" />,
  onSelect,
  variant = 'filled',
  busy,
  node,
  autofocus,
  intensity = 'normal',
  onKey,
}: FormActionButtonProps) => {
  const { tvLayout } = useDeviceLayout()
  return (
    <TvFocusHighlight
      borderRadius={tvLayout ? 14 : 10}
      className={`${styles.button} ${styles[variant]}`}
      node={node}
      label={label}
      onSelect={() => onSelect?.()}
      disabled={busy || !onSelect}
      autofocus={autofocus}
      onKey={onKey}
      intensity={intensity}
      ensureVisibleOnFocus={intensity === 'soft'}
    >
      <div className={styles.content} data-busy={busy || undefined}>
        {leading}
        <span>{label}</span>
      </div>
      {busy && (
        <div className={styles.ring}>
          <ProgressRing size={20} color="currentColor" />
        </div>
      )}
    </TvFocusHighlight>
  )
}

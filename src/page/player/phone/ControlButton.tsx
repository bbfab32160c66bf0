import type { CSSProperties, ReactNode } from 'react'
import { onKeys, useFocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { type ControlEmphasis, controlShares, controlSize } from './controlLooks'
import styles from './controls.module.css'

export interface Control {
  name: string
  icon: IconName
  label: string
  emphasis: ControlEmphasis
  onSelect: () => void
  /** Slightly highlighted, for controls that lead somewhere else or are switched on. */
  active?: boolean
  /** Shown in place of the icon. */
  value?: string
  color?: string
}

interface Props extends Control {
  isCompact: boolean
}

export const ControlButton = ({ isCompact, ...control }: Props) => {
  const { icon, label, emphasis, onSelect, active = false, value, color } = control
  const size = controlSize(emphasis, isCompact)
  const shares = controlShares(emphasis, active)
  const look = {
    '--box': `${size.box}px`,
    '--radius': `${size.radius}px`,
    '--text': `${size.text}px`,
    '--beside': `${size.padding}px`,
    '--color': `color-mix(in srgb, ${color ?? 'var(--accent)'} ${shares.icon}%, transparent)`,
    '--fill': `rgb(0 0 0 / ${shares.fill}%)`,
    '--edge': `rgb(var(--accent-rgb) / ${shares.border}%)`,
  } as CSSProperties
  return (
    <ControlTarget label={label} onSelect={onSelect}>
      <div className={value ? styles.pill : styles.box} style={look}>
        {value ?? <Icon name={icon} size={size.icon} />}
      </div>
    </ControlTarget>
  )
}

interface TargetProps {
  children: ReactNode
  /** For its tooltip and for screen readers. */
  label: string
  onSelect: () => void
}

/** Only Tab moves the focus here. Clicks don't, so that all other keys still control the picture. */
export const ControlTarget = ({ children, label, onSelect }: TargetProps) => {
  const target = useFocusTarget({ label, onKey: onKeys({ ok: onSelect, space: onSelect }) })
  return (
    <div
      role="button"
      aria-label={label}
      title={label}
      className={styles.target}
      {...target}
      onClick={onSelect}
      onMouseDown={event => event.preventDefault()}
    >
      {children}
    </div>
  )
}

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
  /** Slightly highlighted: for controls that are switched on, and for those that lead to other channels or episodes. */
  active?: boolean
  /** Text shown instead of the icon, such as "1.50x". */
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
  /** Shown as a tooltip, and read out by screen readers. */
  label: string
  onSelect: () => void
}

/** A button that only Tab focuses. Clicks leave the focus on the picture, so that keys still control playback. */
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

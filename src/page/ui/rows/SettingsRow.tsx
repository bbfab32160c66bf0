import type { ReactNode } from 'react'
import { Switch } from '../controls/Switch'
import { type FocusNode, FocusTarget } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './settings.module.css'

interface SettingsRowProps {
  icon: IconName
  title: string
  subtitle?: ReactNode
  /** At the end of the row; by default, a chevron if the row can be selected. */
  trailing?: ReactNode
  /** If absent, the row only shows information and can't have the focus. */
  onSelect?: () => void
  disabled?: boolean
  node?: FocusNode
  /** State of a row that switches something on and off. */
  checked?: boolean
  /** Colour of icon and title, such as red for signing out or deleting. */
  color?: string
}

export const SettingsRow = ({
  icon,
  title,
  subtitle,
  trailing,
  onSelect,
  disabled,
  node,
  checked,
  color,
}: SettingsRowProps) => {
  const content = (
    <>
      <Icon className={styles.icon} name={icon} size={20} style={{ color }} />
      <div className={styles.texts}>
        <div className={styles.title} style={{ color }}>
          {title}
        </div>
        {subtitle && <div className={styles.subtitle}>{subtitle}</div>}
      </div>
      {trailing ?? (onSelect && <Icon className={styles.chevron} name="chevronRight" size={18} />)}
    </>
  )
  if (!onSelect) return <div className={styles.row}>{content}</div>
  return (
    <FocusTarget
      className={styles.row}
      node={node}
      label={title}
      onSelect={onSelect}
      disabled={disabled}
      {...(checked === undefined ? {} : { role: 'switch', 'aria-checked': checked })}
    >
      {content}
    </FocusTarget>
  )
}

interface SettingsSwitchRowProps extends Omit<SettingsRowProps, 'trailing' | 'onSelect'> {
  value: boolean
  onChange: (value: boolean) => void
}

export const SettingsSwitchRow = ({ value, onChange, ...row }: SettingsSwitchRowProps) => (
  <SettingsRow {...row} checked={value} trailing={<Switch on={value} />} onSelect={() => onChange(!value)} />
)

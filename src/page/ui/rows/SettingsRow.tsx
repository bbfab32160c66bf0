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
  /** At its end; a chevron unless said otherwise. */
  trailing?: ReactNode
  /** Absent: the row only tells something and can't be focused. */
  onSelect?: () => void
  disabled?: boolean
  node?: FocusNode
  /** Of a row that switches something on and off. */
  checked?: boolean
  /** Of icon and title, where what it does can't be undone. */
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

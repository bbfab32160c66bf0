import type { CSSProperties } from 'react'
import { FocusTarget } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './TvSheetOptionRow.module.css'

interface Props {
  icon: IconName
  label: string
  onSelect: () => void
  autofocus?: boolean
  iconColor?: string
  /** What it does can't be undone: red. */
  destructive?: boolean
  /** The sheets of live TV show the focus in ivory, all others in the accent. */
  tone?: 'ivory' | 'accent'
}

/** One action of a sheet. Up and Down move between the rows. */
export const TvSheetOptionRow = ({
  icon,
  label,
  onSelect,
  autofocus,
  iconColor,
  destructive,
  tone = 'accent',
}: Props) => (
  <FocusTarget
    label={`option_${label}`}
    onSelect={onSelect}
    selectKeys={({ key, event }) => key === 'ok' && event.code !== 'NumpadEnter'}
    autofocus={autofocus}
    className={`${styles.row} ${styles[tone]} ${destructive ? styles.destructive : ''}`}
  >
    <Icon name={icon} size={18} style={{ color: iconColor } as CSSProperties} />
    {label}
  </FocusTarget>
)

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
  /** Red, for actions that can't be undone. */
  destructive?: boolean
  /** Colour of the focus: ivory in the sheets of live TV, the accent in all others. */
  tone?: 'ivory' | 'accent'
}

/** An action in a sheet. Up and Down move between the rows. */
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

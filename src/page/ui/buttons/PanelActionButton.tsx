import { useDeviceLayout } from '../../app/layout'
import { TvFocusHighlight } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './PanelActionButton.module.css'

interface Props {
  icon: IconName
  label: string
  /** Absent: dimmed, and the remote passes over it. */
  onPressed?: (() => void) | undefined
  /** Of the icon. */
  color?: string
}

/** Favourite, trailer, download: what can be done with the film in the panel beside the list. */
export function PanelActionButton({ icon, label, onPressed, color = 'var(--accent)' }: Props) {
  const { tvLayout } = useDeviceLayout()
  const button = (
    <div
      className={styles.button}
      data-disabled={!onPressed || undefined}
      {...(tvLayout ? {} : { role: 'button', 'aria-disabled': !onPressed, onClick: onPressed })}
    >
      <Icon name={icon} size={15} color={onPressed && color} />
      <span>{label}</span>
    </div>
  )
  if (!tvLayout || !onPressed) return button
  return (
    <TvFocusHighlight borderRadius={10} label={label} onSelect={onPressed}>
      {button}
    </TvFocusHighlight>
  )
}

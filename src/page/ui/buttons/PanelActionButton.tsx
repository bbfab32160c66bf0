import { useDeviceLayout } from '../../window/layout'
import { FocusTarget, TvFocusHighlight } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './PanelActionButton.module.css'

interface Props {
  icon: IconName
  label: string
  /** If absent, the button is dimmed and the remote skips it. */
  onSelect?: () => void
  /** Colour of the icon. */
  color?: string
}

/**
 * A button for the chosen film, in the pane next to the list on tablets in landscape: favourite, trailer or download.
 */
export function PanelActionButton({ icon, label, onSelect, color = 'var(--accent)' }: Props) {
  const { tvLayout } = useDeviceLayout()
  const content = (
    <>
      <Icon name={icon} size={15} color={onSelect && color} />
      <span>{label}</span>
    </>
  )
  if (!onSelect) {
    return (
      <div className={styles.button} role="button" aria-disabled>
        {content}
      </div>
    )
  }
  if (!tvLayout) {
    return (
      <FocusTarget className={styles.button} label={label} onSelect={onSelect}>
        {content}
      </FocusTarget>
    )
  }
  return (
    <TvFocusHighlight borderRadius={10} label={label} onSelect={onSelect}>
      <div className={styles.button}>{content}</div>
    </TvFocusHighlight>
  )
}

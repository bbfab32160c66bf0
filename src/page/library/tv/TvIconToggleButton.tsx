import { type FocusNode, FocusTarget, onKeys } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import styles from './TvIconToggleButton.module.css'

interface Props {
  node: FocusNode
  icon: IconName
  name: string
  active: boolean
  onSelect: () => void
  onUpOrEscape: () => void
  onDown: () => void
  onLeft: () => void
  onRight: () => void
}

/** A small square button that shows whether something is on. */
export const TvIconToggleButton = ({ node, icon, name, active, onSelect, onUpOrEscape, ...on }: Props) => (
  <FocusTarget
    node={node}
    className={styles.button}
    aria-label={name}
    aria-pressed={active}
    selectKeys={({ key }) => key === 'ok'}
    onSelect={onSelect}
    onKey={onKeys(
      { up: onUpOrEscape, escape: onUpOrEscape, down: on.onDown, left: on.onLeft, right: on.onRight },
      { repeats: true },
    )}
  >
    <Icon name={icon} size={18} />
  </FocusTarget>
)

import { type FocusNode, FocusTarget, type KeyHandler } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import styles from './GenreRowTile.module.css'

interface Props {
  name: string
  icon: IconName
  /** Its titles are shown. */
  selected: boolean
  /** How many of its titles are there already. */
  count: number
  node: FocusNode
  onKey: KeyHandler
  onSelect: () => void
  onFocused: () => void
}

/** A genre in the list of the TV. */
export const GenreRowTile = ({ name, icon, selected, count, node, onKey, onSelect, onFocused }: Props) => (
  <FocusTarget
    node={node}
    className={styles.row}
    aria-pressed={selected}
    onKey={onKey}
    onSelect={onSelect}
    // The list runs, and what comes next is in sight.
    scrollTo={{ alignment: 0 }}
    onFocusChange={focused => focused && onFocused()}
  >
    <Icon name={icon} size={14} />
    <span className={styles.name}>{name}</span>
    {count > 0 && <b className={styles.count}>{count}</b>}
  </FocusTarget>
)

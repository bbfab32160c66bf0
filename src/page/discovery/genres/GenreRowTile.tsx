import { type FocusNode, FocusTarget, type KeyHandler } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import styles from './GenreRowTile.module.css'

interface Props {
  name: string
  icon: IconName
  /** True while this genre's titles are shown. */
  selected: boolean
  /** How many of the genre's titles have loaded. */
  count: number
  node: FocusNode
  onKey: KeyHandler
  onSelect: () => void
  onFocused: () => void
}

/** A genre in the column on the left of the TV's genre screen. */
export const GenreRowTile = ({ name, icon, selected, count, node, onKey, onSelect, onFocused }: Props) => (
  <FocusTarget
    node={node}
    className={styles.row}
    aria-pressed={selected}
    onKey={onKey}
    onSelect={onSelect}
    // Keeps the focused row at the top, so that the next ones are visible.
    scrollTo={{ alignment: 0 }}
    onFocusChange={focused => focused && onFocused()}
  >
    <Icon name={icon} size={14} />
    <span className={styles.name}>{name}</span>
    {count > 0 && <b className={styles.count}>{count}</b>}
  </FocusTarget>
)

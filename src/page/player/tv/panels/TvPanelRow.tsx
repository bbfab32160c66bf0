/*
 * Draws a single focusable row, whose choice comes from a panel and whose focus node comes from
 * the list that renders it.
 */
import { type FocusNode, FocusTarget } from '../../../ui/focus'
import { Icon } from '../../../ui/icons/Icon'
import type { IconName } from '../../../ui/icons/icons'
import { curves } from '../../../ui/motion'
import styles from './panels.module.css'

export interface PanelChoice {
  icon: IconName
  label: string
  /**
   * Marks the row with `aria-current`; when false, the attribute is left out.
   */
  selected: boolean
  onSelect: () => void
}

interface Props extends PanelChoice {
  node: FocusNode
  /** True if the label needs two lines. */
  isLong: boolean
}

/**
 * Shared by all rows, so a render doesn't create a new object.
 */
const place = { alignment: 0.3, ms: 160, curve: curves.easeOut }

/** One choice of a side panel. */
export const TvPanelRow = ({ node, icon, label, selected, isLong, onSelect }: Props) => (
  <FocusTarget
    node={node}
    scrollTo={place}
    className={`${styles.row} ${isLong ? styles.long : ''}`}
    aria-current={selected || undefined}
    onSelect={onSelect}
  >
    <Icon name={icon} size={16} />
    <span>{label}</span>
  </FocusTarget>
)

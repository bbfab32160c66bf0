import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../../../ui/focus'
import { hapticSelection } from '../../../ui/haptics'
import { Icon } from '../../../ui/icons/Icon'
import { bilingual } from '../../../window/language'
import styles from './ShowMoreToggle.module.css'

/** Name of a row and its number of items. */
export const ResultsHeader = ({ title, count }: { title: string; count?: number }) => (
  <h2 className={styles.header}>{count === undefined ? title : `${title} · ${count}`}</h2>
)

interface Props {
  expanded: boolean
  /** Number of items that are hidden while collapsed. */
  hiddenCount: number
  onSelect: () => void
}

/** Expands or collapses the rest of a row. */
export const ShowMoreToggle = observer(({ expanded, hiddenCount, onSelect }: Props) => (
  <FocusTarget
    label="explore_show_more"
    className={styles.toggle}
    aria-expanded={expanded}
    onSelect={() => {
      hapticSelection()
      onSelect()
    }}
  >
    {expanded ? bilingual('Ver menos', 'View less') : `${bilingual('Ver más', 'View more')} (${hiddenCount})`}
    <Icon name="arrowDown" size={18} />
  </FocusTarget>
))

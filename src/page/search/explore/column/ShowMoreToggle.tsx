import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../../../ui/focus'
import { hapticSelection } from '../../../ui/haptics'
import { Icon } from '../../../ui/icons/Icon'
import { bilingual } from '../../../window/language'
import styles from './ShowMoreToggle.module.css'

/** What a row holds, and how much of it. */
export const ResultsHeader = ({ title, count }: { title: string; count?: number }) => (
  <h2 className={styles.header}>{count === undefined ? title : `${title} · ${count}`}</h2>
)

interface Props {
  expanded: boolean
  /** So many aren't shown until it is chosen. */
  hiddenCount: number
  onSelect: () => void
}

/** Unfolds the rest of a row, or folds it again. */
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

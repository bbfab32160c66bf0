import type { StreamItem } from '../../../core/catalog'
import { Artwork } from '../../ui/artwork/Artwork'
import { type FocusNode, FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import styles from './TitleRow.module.css'

interface Props {
  /** `name` must be the text to show (see `CatalogScreenState.nameOf`), not the provider's name. */
  item: StreamItem
  node: FocusNode
  /** True if the panel next to the list shows this title. */
  isChosen: boolean
  onSelect: () => void
  onHold: () => void
}

/** A film or series in the list view, which tablets in landscape offer instead of the grid. */
export const TitleRow = ({ item, node, isChosen, onSelect, onHold }: Props) => (
  <FocusTarget
    node={node}
    className={styles.row}
    aria-current={isChosen}
    onSelect={onSelect}
    onLongPress={onHold}
  >
    <div className={styles.poster}>
      <Artwork
        src={item.logo ?? undefined}
        fit="contain"
        shownWidth={46}
        fallback={<Icon name={item.type === 'series' ? 'series' : 'movie'} size={22} />}
      />
    </div>
    <span className={styles.name}>{item.name}</span>
    <Icon name="chevronRight" size={20} className={styles.chevron} />
  </FocusTarget>
)

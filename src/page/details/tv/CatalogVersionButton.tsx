import type { StreamItem, TitleKind } from '../../../core/catalog'
import { versionQualityLabel } from '../../../core/titles/quality'
import { readName } from '../../../core/titles/readName'
import { shownYear } from '../../../core/titles/shownTitle'
import { versionLanguageTag } from '../../../core/titles/tags'
import { type FocusNode, FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import styles from './CatalogVersionButton.module.css'

interface Props {
  item: StreamItem
  node: FocusNode
  label: string
  kind: TitleKind
  onSelect: () => void
}

/** One of the user's own copies of a title. The page handles the arrow keys. */
export const CatalogVersionButton = ({ item, kind, ...target }: Props) => (
  <FocusTarget {...target} className={styles.version}>
    <b className={styles.quality}>{versionQualityLabel(item)}</b>
    <span className={styles.group}>
      {[episodeOf(item), shownYear(item), versionLanguageTag(item), item.categoryName]
        .filter(Boolean)
        .join(' · ')}
    </span>
    <span className={styles.action}>
      <Icon name={kind === 'movie' ? 'play' : 'series'} size={11} />
      {kind === 'movie' ? 'Reproducir' : 'Ver serie'}
    </span>
  </FocusTarget>
)

/** Such as "T2 E5", for an item of an M3U list, which has a separate item for each episode. */
function episodeOf({ type, name }: StreamItem): string | undefined {
  const { season = 1, episode } = readName(name)
  return type === 'series' && episode !== undefined ? `T${season} E${episode}` : undefined
}

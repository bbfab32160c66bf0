import { observer } from 'mobx-react-lite'
import type { StreamItem } from '../../core/catalog'
import { Artwork } from '../ui/artwork/Artwork'
import styles from './TitleBackdrop.module.css'
import type { TitleMetadata } from './TitleMetadata'

interface Props {
  item: StreamItem
  metadata: TitleMetadata
}

/**
 * The background of a title's page on phones and tablets: the item's own picture, blurred to mere colours, until the
 * backdrop has loaded.
 */
export const TitleBackdrop = observer(({ item, metadata: { details, backdropUrl } }: Props) => (
  <div className={styles.backdrop}>
    <div className={styles.colors}>
      <Artwork src={item.logo ?? undefined} shownWidth={60} />
    </div>
    <div className={styles.picture}>
      <Artwork src={details?.fullBackdropUrl || backdropUrl} />
    </div>
  </div>
))

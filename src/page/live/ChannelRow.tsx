import { observer } from 'mobx-react-lite'
import { streamItemKey } from '../../core/catalog'
import { shownName } from '../../core/titles/shownTitle'
import { Artwork } from '../ui/artwork/Artwork'
import { FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import styles from './ChannelRow.module.css'
import { type ChannelTileProps, NoLogo } from './ChannelTile'
import { FavoriteBadge } from './FavoriteBadge'

/** A channel in the list view, which tablets in landscape offer instead of the grid. */
export const ChannelRow = observer(({ channel, ...row }: ChannelTileProps) => (
  <FocusTarget
    node={row.node}
    className={styles.row}
    aria-current={row.isPreviewed}
    onSelect={row.onSelect}
    onLongPress={row.onHold}
  >
    <div className={styles.logo}>
      <Artwork
        src={channel.logo ?? undefined}
        fit="contain"
        shownWidth={42}
        fallback={<NoLogo size={22} />}
      />
    </div>
    <span className={styles.name}>{shownName(channel)}</span>
    <FavoriteBadge key={streamItemKey(channel)} isFavorite={row.isFavorite} />
    {row.isPreviewed && <Icon name="playCircle" size={20} className={styles.playing} />}
  </FocusTarget>
))

import { observer } from 'mobx-react-lite'
import { type StreamItem, streamItemKey } from '../../core/catalog'
import { shownName } from '../../core/titles/shownTitle'
import { Artwork } from '../ui/artwork/Artwork'
import { type FocusNode, FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { TileEntrance } from '../ui/motion'
import { useDeviceLayout } from '../window/layout'
import styles from './ChannelTile.module.css'
import { FavoriteBadge } from './FavoriteBadge'

export interface ChannelTileProps {
  channel: StreamItem
  node: FocusNode
  isFavorite: boolean
  /** True while the preview shows this channel, even if it is still loading. */
  isPreviewed: boolean
  onSelect: () => void
  onHold: () => void
}

interface GridTileProps extends ChannelTileProps {
  index: number
}

export const ChannelTile = observer(({ channel, index, ...tile }: GridTileProps) => (
  <TileEntrance delayMs={(index % 12) * 30} fade="easeOut">
    <FocusTarget
      node={tile.node}
      className={styles.tile}
      data-wide={useDeviceLayout().width >= 760 || undefined}
      aria-current={tile.isPreviewed}
      data-favorite={tile.isFavorite || undefined}
      onSelect={tile.onSelect}
      onLongPress={tile.onHold}
    >
      <div className={styles.logo}>
        <Artwork
          src={channel.logo ?? undefined}
          fit="contain"
          shownWidth={80}
          fallback={<NoLogo size={26} />}
        />
      </div>
      <div className={styles.name}>
        <span>{shownName(channel)}</span>
      </div>
      <div className={styles.favorite}>
        <FavoriteBadge key={streamItemKey(channel)} isFavorite={tile.isFavorite} />
      </div>
      {tile.isPreviewed && (
        <div className={styles.playing}>
          <Icon name="play" size={12} />
        </div>
      )}
      {channel.positionInSeconds > 0 && (
        <div className={styles.progress}>
          <i style={{ width: `${Math.min(1, channel.positionInSeconds / 3600) * 100}%` }} />
        </div>
      )}
    </FocusTarget>
  </TileEntrance>
))

export const NoLogo = ({ size }: { size: number }) => (
  <div className={styles.noLogo}>
    <Icon name="live" size={size} />
  </div>
)

import type { StreamItem } from '../../../core/catalog'
import { Artwork } from '../artwork/Artwork'
import { type FocusNode, FocusTarget } from '../focus'
import { Icon } from '../icons/Icon'
import { FavoriteBadge, LastWatchedBadge } from '../posters/badges'
import styles from './TvChannelTile.module.css'
import { isTileSelectKey, type TileActions, tileKeys } from './tileKeys'
import { useAfterNextFrame } from './useAfterNextFrame'

export interface TvChannelTileProps extends TileActions {
  item: Pick<StreamItem, 'name' | 'logo'>
  node: FocusNode
  /** Width of the tile, if known in advance. */
  width?: number
  isFavorite?: boolean
  /** Milliseconds since the epoch; absent for a channel that was never watched. */
  lastWatched?: number | null
  onSelect?: () => void
  onFocused?: () => void
  onLongPressDefault?: () => void
  /** Replaces `onLongPressDefault` if holding OK removes the item from the grid. The held tile then turns red. */
  onLongPress?: () => void
}

/** Width of the logo as a share of the tile's width. */
const logoShare = 0.74

export const TvChannelTile = ({ item, isFavorite, lastWatched, ...tile }: TvChannelTileProps) => {
  const afterNextFrame = useAfterNextFrame()
  return (
    <FocusTarget
      className={styles.tile}
      node={tile.node}
      onSelect={tile.onSelect}
      onLongPress={tile.onLongPress ?? tile.onLongPressDefault}
      onKey={tileKeys(tile, { repeats: true })}
      selectKeys={isTileSelectKey}
      onFocusChange={focused => focused && tile.onFocused && afterNextFrame(tile.onFocused)}
      data-removes={tile.onLongPress ? true : undefined}
    >
      <div className={styles.logo} data-badges={isFavorite || lastWatched ? true : undefined}>
        <div className={styles.picture}>
          <Artwork
            src={item.logo ?? undefined}
            fit="contain"
            widest={400}
            shownWidth={tile.width && logoShare * tile.width}
            fallback={<NoLogo />}
          />
        </div>
        {lastWatched ? (
          <div className={styles.topLeft}>
            <LastWatchedBadge at={lastWatched} />
          </div>
        ) : null}
        {isFavorite && (
          <div className={styles.topRight}>
            <FavoriteBadge />
          </div>
        )}
      </div>
      <div className={styles.name}>
        <span>{item.name}</span>
      </div>
    </FocusTarget>
  )
}

const NoLogo = () => (
  <div className={styles.noLogo}>
    <Icon name="live" size={40} />
  </div>
)

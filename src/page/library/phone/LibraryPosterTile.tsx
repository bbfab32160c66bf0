import type { StreamItem } from '../../../core/catalog'
import type { FocusNode } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { NameLine } from '../../ui/posters/NameLine'
import { Poster } from '../../ui/posters/Poster'
import styles from './LibraryPosterTile.module.css'

interface LibraryPosterTileProps {
  /** `name` must be the text to show (see `CatalogScreenState.nameOf`), not the provider's name. */
  item: Pick<StreamItem, 'name' | 'logo'>
  /** Provided by the surrounding grid. */
  node?: FocusNode
  isFavorite: boolean
  /** True for the chosen title, which a panel describes. */
  isSelected: boolean
  onSelect: () => void
  /** Called on a double tap, which opens the title's page directly. */
  onOpenDetails: () => void
  /** Called when the tile is held: toggles the favourite or, among recently watched titles, removes the title. */
  onLongPress: () => void
  /** Shows the whole picture with some space around it, instead of filling the tile. */
  containPoster?: boolean
}

/** Tile for a film on phones and tablets. */
export const MovieGridTile = ({ progress, ...tile }: LibraryPosterTileProps & { progress?: number }) => (
  <LibraryPosterTile {...tile} icon="movie" nameLines={2} progress={progress} />
)

/** Tile for a series on phones and tablets. */
export const SeriesGridTile = ({
  isWatching,
  ...tile
}: LibraryPosterTileProps & { isWatching?: boolean }) => (
  <LibraryPosterTile {...tile} icon="series" nameLines={1} isWatching={isWatching} />
)

interface Kind {
  icon: 'movie' | 'series'
  nameLines: number
  progress?: number
  isWatching?: boolean
}

const LibraryPosterTile = ({ item, icon, nameLines, ...tile }: LibraryPosterTileProps & Kind) => {
  const { name } = item
  return (
    <Poster
      className={`${styles.tile} ${tile.containPoster ? styles.contained : ''}`}
      picture={item.logo}
      fit={tile.containPoster ? 'contain' : 'cover'}
      missing={
        <div className={styles.missing}>
          <Icon name={icon} size={tile.containPoster ? 20 : 24} />
        </div>
      }
      caption={
        nameLines === 1 ? (
          <NameLine className={styles.name} name={name} />
        ) : (
          <div className={styles.name} style={{ WebkitLineClamp: nameLines }}>
            {name}
          </div>
        )
      }
      captionPlace="below"
      topRight={
        <span className={styles.favorite} data-on={tile.isFavorite || undefined}>
          <Icon name="favorite" size={11} />
        </span>
      }
      bottomLeft={
        tile.isWatching && (
          <span className={styles.watching}>
            <Icon name="play" size={8} />
            VIENDO
          </span>
        )
      }
      progress={tile.progress}
      chosen={tile.isSelected}
      target={{ node: tile.node, label: name, onSelect: tile.onSelect, onLongPress: tile.onLongPress }}
      onDoubleClick={tile.onOpenDetails}
    />
  )
}

/*
 * Builds the movie and series tiles on one shared tile, which turns their props into a poster with
 * badges, a caption, progress and a focus target. The two variants differ in the icon, in the
 * scroll placement and in when they report focus: a movie tile puts the callback off through
 * `afterNextFrame`, a series tile calls it directly. Left, right and menu go through `tileKeys`,
 * so keys without an action stay unused here.
 */
import type { StreamItem } from '../../../core/catalog'
import { formatRemainingTime } from '../../../core/time/formatRemainingTime'
import type { FocusNode } from '../focus'
import { Icon } from '../icons/Icon'
import { curves } from '../motion'
import { ContinueBadge, FavoriteBadge, TimeLeftBadge } from '../posters/badges'
import { MissingPicture } from '../posters/missing'
import { Poster } from '../posters/Poster'
import styles from './TvPosterTile.module.css'
import { isTileSelectKey, type TileActions, tileKeys } from './tileKeys'
import { useAfterNextFrame } from './useAfterNextFrame'

export interface TvPosterTileProps extends TileActions {
  item: Pick<StreamItem, 'name' | 'logo'>
  node: FocusNode
  /** Width of the tile, if known in advance. */
  width?: number
  isFavorite?: boolean
  hasLastWatched?: boolean
  /** Watched part and time left; absent for titles that were never started. */
  progress?: number
  /**
   * Has no effect on its own: the time left shows only when `progress` is above 0 as well.
   */
  remainingSeconds?: number
  onSelect?: () => void
  onFocused?: () => void
  onLongPressDefault?: () => void
  /** Replaces `onLongPressDefault` if holding OK removes the item from the grid. The held tile then turns red. */
  onLongPress?: () => void
}

/**
 * Only movie tiles pass this on. Series tiles leave `scrollTo` undefined.
 */
const place = { alignment: 0.3, ms: 180, curve: curves.easeOut }

/**
 * Wraps `onFocused` after spreading the props, so that the delayed version overrides the caller's
 * own.
 */
export const TvMovieTile = (props: TvPosterTileProps) => {
  const afterNextFrame = useAfterNextFrame()
  return (
    <TvPosterTile
      {...props}
      icon="movie"
      scrollTo={place}
      onFocused={() => props.onFocused && afterNextFrame(props.onFocused)}
    />
  )
}

export const TvSeriesTile = (props: TvPosterTileProps) => <TvPosterTile {...props} icon="series" />

interface Kind {
  icon: 'movie' | 'series'
  scrollTo?: typeof place
}

const TvPosterTile = ({ item, icon, scrollTo, progress = 0, ...tile }: TvPosterTileProps & Kind) => {
  // Compares with undefined because 0 seconds left is still a value to show. The same flag limits
  // the name to one line while the time is visible.
  const timeLeft = progress > 0 && tile.remainingSeconds !== undefined
  return (
    <Poster
      className={`${styles.tile} ${tile.onLongPress ? styles.removes : ''}`}
      picture={item.logo}
      widest={560}
      shownWidth={tile.width}
      missing={<MissingPicture icon={icon} size={32} name={item.name} />}
      caption={<Name text={item.name} oneLine={timeLeft} />}
      topLeft={tile.hasLastWatched && <ContinueBadge />}
      topRight={tile.isFavorite && <FavoriteBadge />}
      progress={progress}
      target={{
        node: tile.node,
        onSelect: tile.onSelect,
        onLongPress: tile.onLongPress ?? tile.onLongPressDefault,
        onKey: tileKeys(tile, { repeats: false }),
        selectKeys: isTileSelectKey,
        // Runs on losing focus too, but only gaining it is reported.
        onFocusChange: focused => focused && tile.onFocused?.(),
        scrollTo,
      }}
    >
      {timeLeft && (
        <div className={styles.timeLeft}>
          <TimeLeftBadge text={formatRemainingTime(tile.remainingSeconds!)} />
        </div>
      )}
      <div className={styles.play}>
        <Icon name="play" size={28} />
      </div>
    </Poster>
  )
}

const Name = ({ text, oneLine }: { text: string; oneLine: boolean }) => (
  <div className={styles.name} data-one-line={oneLine || undefined}>
    {text}
  </div>
)

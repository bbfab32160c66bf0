/*
 * Shows the TV tiles for channels, films and series in their states: plain, focused, held,
 * watched, begun and without a picture. Base props are built per index from shared actions and a
 * pool of focus nodes, and each tile then overrides what sets it apart. `Show` is told which focus
 * or press state to display, so several tiles can look focused at once.
 */
import { useState } from 'react'
import { FocusNodePool } from '../../ui/focus'
import { TvChannelTile } from '../../ui/tiles/TvChannelTile'
import { TvMovieTile, TvSeriesTile } from '../../ui/tiles/TvPosterTile'
import styles from '../gallery.module.css'
import { Show } from '../Show'
import { samples } from '../samples'
import { told } from '../told'

/**
 * Shared by all tiles. The held channel tile also receives `onLongPressDefault` as its
 * `onLongPress`; the others leave that prop out.
 */
const actions = told('onSelect', 'onLongPressDefault', 'onMenu')

export const Tiles = () => {
  // Kept in state so that a tile has the same node on every render. Channels use 0 to 4 and
  // posters 5 to 8; indices must not repeat.
  const [nodes] = useState(() => new FocusNodePool('tile'))
  const channel = (index: number) => ({ ...actions, node: nodes.nodeAt(index), isFavorite: false })
  // Builds on `channel`, so posters draw their nodes from the same pool.
  const poster = (index: number) => ({ ...channel(index), hasLastWatched: false })
  // Months count from zero, so 0 is January. The time is 21:45 in the device's own time zone, as
  // milliseconds; being fixed, it keeps the watched tile independent of the current time.
  const evening = new Date(2026, 0, 1, 21, 45).getTime()
  return (
    <div className={styles.tiles}>
      <Show className={styles.channel} caption="plain">
        <TvChannelTile {...channel(0)} item={samples.mirador} isFavorite />
      </Show>
      <Show className={styles.channel} state="focus" caption="focused">
        <TvChannelTile {...channel(1)} item={samples.kanto} />
      </Show>
      <Show className={styles.channel} state="focus press" caption="held">
        <TvChannelTile {...channel(2)} item={samples.telon} onLongPress={actions.onLongPressDefault} />
      </Show>
      <Show className={styles.channel} caption="watched">
        <TvChannelTile {...channel(3)} item={samples.tramo} isFavorite lastWatched={evening} />
      </Show>
      <Show className={styles.channel} caption="no logo">
        <TvChannelTile {...channel(4)} item={samples.regional} />
      </Show>
      <Show className={styles.poster} caption="begun">
        <TvMovieTile
          {...poster(5)}
          item={samples.marea}
          hasLastWatched
          progress={0.4}
          remainingSeconds={3480}
        />
      </Show>
      <Show className={styles.poster} state="focus" caption="focused">
        <TvMovieTile {...poster(6)} item={samples.relojero} isFavorite />
      </Show>
      <Show className={styles.poster} state="focus press" caption="held">
        <TvSeriesTile {...poster(7)} item={samples.ceniza} />
      </Show>
      <Show className={styles.poster} caption="no picture">
        <TvMovieTile {...poster(8)} item={samples.martes} />
      </Show>
    </div>
  )
}

import { useState } from 'react'
import { FocusNode } from '../../ui/focus'
import { showSnackBar } from '../../ui/routes'
import { TvChannelTile } from '../../ui/tiles/TvChannelTile'
import { TvMovieTile, TvSeriesTile } from '../../ui/tiles/TvPosterTile'
import styles from '../gallery.module.css'
import { Show } from '../Show'
import { samples } from '../samples'

function useTile(label: string) {
  const [node] = useState(() => new FocusNode(label))
  return {
    node,
    isFavorite: false,
    onSelect: () => showSnackBar('OK', { icon: 'success' }),
    onLongPressDefault: () => showSnackBar('Añadido a favoritos ❤️', { icon: 'success' }),
    onFocused: () => {},
    onMenu: () => showSnackBar('Menu'),
    onLeft: () => {},
    onRight: () => {},
  }
}

export const Tiles = () => {
  const tile = useTile('tile')
  const poster = { ...tile, hasLastWatched: false }
  const evening = new Date(2026, 0, 1, 21, 45).getTime()
  return (
    <div className={styles.tiles}>
      <Show className={styles.channel} caption="plain">
        <TvChannelTile {...tile} item={samples.mirador} isFavorite />
      </Show>
      <Show className={styles.channel} state="focus" caption="focused">
        <TvChannelTile {...tile} item={samples.kanto} />
      </Show>
      <Show className={styles.channel} state="focus press" caption="held">
        <TvChannelTile {...tile} item={samples.telon} onLongPress={tile.onMenu} />
      </Show>
      <Show className={styles.channel} caption="watched">
        <TvChannelTile {...tile} item={samples.tramo} isFavorite lastWatched={evening} />
      </Show>
      <Show className={styles.channel} caption="no logo">
        <TvChannelTile {...tile} item={samples.regional} />
      </Show>
      <Show className={styles.poster} caption="begun">
        <TvMovieTile {...poster} item={samples.marea} hasLastWatched progress={0.4} remainingSeconds={3480} />
      </Show>
      <Show className={styles.poster} state="focus" caption="focused">
        <TvMovieTile {...poster} item={samples.relojero} isFavorite />
      </Show>
      <Show className={styles.poster} state="focus press" caption="held">
        <TvSeriesTile {...poster} item={samples.ceniza} />
      </Show>
      <Show className={styles.poster} caption="no picture">
        <TvMovieTile {...poster} item={samples.martes} />
      </Show>
    </div>
  )
}

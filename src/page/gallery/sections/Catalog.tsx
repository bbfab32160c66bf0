/*
 * Fills a virtual grid with numbered films made by repeating the samples, and draws each with the
 * tv tile or the touch tile, depending on the layout. Favourites are a set of film numbers in this
 * component's state; the tiles receive only a flag and report a long press back. Selecting a film
 * just shows its name.
 */
import { useState } from 'react'
import { MovieGridTile } from '../../library/phone/LibraryPosterTile'
import { FocusNodePool } from '../../ui/focus'
import { VirtualGrid } from '../../ui/lists'
import { showSnackBar } from '../../ui/routes'
import { TvMovieTile } from '../../ui/tiles/TvPosterTile'
import { useDeviceLayout } from '../../window/layout'
import styles from '../gallery.module.css'
import { samples } from '../samples'

/**
 * Samples without a logo pass as well, including the regional channel. That makes eight entries:
 * six posters and two without a picture.
 */
const posters = Object.values(samples).filter(({ logo }) => !logo || logo.startsWith('posters'))
/**
 * Built once, when the module loads. With eight samples, film 10 repeats entry 10 % 8 = 2. Names
 * recur, so `number` is what tells the copies apart.
 */
const films = Array.from({ length: 100_000 }, (_, i) => ({ ...posters[i % posters.length]!, number: i }))

/** A hundred thousand films, to test how fast the focus moves. */
export const Catalog = () => {
  const { tvLayout, width } = useDeviceLayout()
  const [nodes] = useState(() => new FocusNodePool('film'))
  const [favorites, setFavorites] = useState<ReadonlySet<number>>(new Set([2]))
  const toggle = (number: number) => {
    // A copy is needed, because React skips the update when it is given the same set object again.
    const next = new Set(favorites)
    // `delete` returns false when the number was not in the set, and only then is it added. The
    // message below must read `next`, as `favorites` still holds the old set.
    if (!next.delete(number)) next.add(number)
    setFavorites(next)
    showSnackBar(next.has(number) ? 'Añadido a favoritos ❤️' : 'Eliminado de favoritos')
  }
  return (
    <div className={styles.catalog}>
      <VirtualGrid items={films} columns={width < 600 ? 3 : 5} aspectRatio={2 / 3} nodes={nodes}>
        {(film, _, node) => {
          // Films 0, 7, 14 and so on count as begun. For the others the tv tile gets no progress
          // at all, while the touch tile gets 0.
          const begun = film.number % 7 === 0
          return tvLayout ? (
            <TvMovieTile
              item={film}
              node={node}
              isFavorite={favorites.has(film.number)}
              hasLastWatched={begun}
              progress={begun ? 0.62 : undefined}
              remainingSeconds={begun ? 2460 : undefined}
              onSelect={() => showSnackBar(film.name)}
              onLongPressDefault={() => toggle(film.number)}
            />
          ) : (
            <MovieGridTile
              item={film}
              isFavorite={favorites.has(film.number)}
              isSelected={false}
              progress={begun ? 0.62 : 0}
              onSelect={() => showSnackBar(film.name)}
              onOpenDetails={() => showSnackBar(film.name)}
              onLongPress={() => toggle(film.number)}
            />
          )
        }}
      </VirtualGrid>
    </div>
  )
}

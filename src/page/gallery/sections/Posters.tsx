/*
 * Lays out the poster and card components of the library, discovery, search and TV home screens in
 * three rows, so that their variants can be compared. The sample titles reach them in two ways:
 * library tiles take a whole sample as `item`, while the other cards take the title, picture and
 * handler that `card` derives from it. Flags such as owned, focused, held and live are written out
 * at each use. Selecting a card does nothing, as the section is there to be looked at.
 */
import { useState } from 'react'
import { SimilarTitleCard } from '../../details/tv/SimilarTitleCard'
import { GenrePosterTile } from '../../discovery/genres/GenrePosterTile'
import { TitledPoster } from '../../discovery/phone/TitledPoster'
import { TvHomeAiPickCard, TvHomeContinueCard, TvHomeNewsCard } from '../../discovery/tv/cards'
import { MovieGridTile, SeriesGridTile } from '../../library/phone/LibraryPosterTile'
import { SearchSuggestionCard, TmdbGridCard } from '../../search/explore/panel/cards'
import { TvResultCard, TvSearchResultTile } from '../../search/tv/resultCards'
import { FocusNode } from '../../ui/focus'
import styles from '../gallery.module.css'
import { Show } from '../Show'
import { samples } from '../samples'

/**
 * One shared handler for required callbacks whose effect does not matter here.
 */
const nothing = () => {}
/**
 * Some of these serve both ways: `vertigo`, for instance, is the item of a library tile and,
 * through `card`, the title of a continue card.
 */
const { marea, relojero, vertigo, viento, ceniza, orbita, martes, kanto } = samples
/**
 * Renames the fields of a sample to the props that the cards share. A null `logo` is passed on as
 * a null `picture`, so the card itself has to cope with a title that has no image.
 */
const card = ({ name, logo }: { name: string; logo: string | null }) => ({
  title: name,
  picture: logo,
  onSelect: nothing,
})

/**
 * The component has no state that changes, so it looks the same after every render; focus and
 * selection come from props or from the `state` given to `Show`.
 */
export const Posters = () => {
  // The initializer function makes the node once and keeps it over renders. The genre tile and
  // both similar-title cards receive this same node.
  const [node] = useState(() => new FocusNode('card'))
  // Defaults for the three library tiles, with every flag off. They must be spread before a tile's
  // own props, since in JSX the later one wins: `{...library} isFavorite` gives a favourite, the
  // reverse order would not.
  const library = {
    isFavorite: false,
    isSelected: false,
    onSelect: nothing,
    onOpenDetails: nothing,
    onLongPress: nothing,
  }
  return (
    <div className={styles.column}>
      <div className={styles.row}>
        <Show className={styles.tall} caption="library">
          <MovieGridTile {...library} item={vertigo} isFavorite progress={0.3} />
        </Show>
        <Show className={styles.tall} caption="selected">
          <SeriesGridTile {...library} item={ceniza} isSelected isWatching />
        </Show>
        <Show className={styles.tall} caption="no picture">
          <MovieGridTile {...library} item={martes} />
        </Show>
        <Show className={styles.tall} caption="genre">
          <GenrePosterTile {...card(orbita)} icon="movie" year="2025" owned node={node} onKey={() => false} />
        </Show>
        <Show className={styles.tall} caption="explore">
          <TmdbGridCard {...card(viento)} year="2021" owned />
        </Show>
        <Show className={styles.tall} caption="suggestion">
          <SearchSuggestionCard {...card(martes)} />
        </Show>
      </div>
      <div className={styles.row}>
        <TitledPoster {...card(marea)} icon="movie" width={110} owned />
        <SimilarTitleCard {...card(relojero)} node={node} />
        <Show state="focus">
          <SimilarTitleCard {...card(viento)} node={node} />
        </Show>
        <TvSearchResultTile {...card(orbita)} icon="movie" width={100} focused />
        <TvSearchResultTile {...card(kanto)} isLogo icon="live" width={100} focused={false} />
        <TvResultCard {...card(martes)} icon="movie" width={100} height={150} focused={false} />
      </div>
      <div className={styles.row}>
        <TvHomeContinueCard
          {...card(ceniza)}
          icon="series"
          width={100}
          live={false}
          progress={0.35}
          focused
          held={false}
        />
        <TvHomeContinueCard
          {...card(vertigo)}
          icon="movie"
          width={100}
          live={false}
          progress={0.6}
          focused
          held
        />
        <TvHomeContinueCard
          {...card(kanto)}
          icon="live"
          width={100}
          live
          progress={0}
          focused={false}
          held={false}
        />
        <TvHomeNewsCard {...card(orbita)} icon="movie" width={100} focused={false} owned />
        <TvHomeAiPickCard
          {...card(marea)}
          icon="movie"
          width={120}
          focused
          owned
          reason="Porque viste Órbita baja"
          reasonKind="because"
        />
        <TvHomeAiPickCard
          {...card(viento)}
          icon="movie"
          width={120}
          focused={false}
          owned={false}
          reason="Tendencia"
          reasonKind="trending"
        />
      </div>
    </div>
  )
}

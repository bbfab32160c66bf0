/*
 * Offers genres as collapsible mood groups with a section of favourites on top. Both sections are
 * narrowed to the offered genres and build their chips through one helper, so a tap or a long
 * press acts alike in either. The picker holds no open state of its own: a group is open exactly
 * when it contains the current genre, which the parent passes in. Favourites live in the
 * preferences and are read again on each render.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { type Genre, genres } from '../../../../core/discovery/genres'
import { genreIcon } from '../../../discovery/genres/genreIcon'
import { FocusTarget } from '../../../ui/focus'
import { hapticMedium } from '../../../ui/haptics'
import { Icon } from '../../../ui/icons/Icon'
import { useAppObjects } from '../../../window/AppObjects'
import { favoriteGenres, toggleFavoriteGenre } from '../favoriteGenres'
import styles from './GenrePicker.module.css'

/**
 * Each name must match the name of a genre exactly, because the lookup in moods hides a miss from
 * the compiler. The order within a group also matters, as tapping the group selects its first
 * offered genre.
 */
const moodTable = {
  'Tensión y crimen': ['Terror', 'Misterio', 'Suspense', 'Crimen'],
  'Aventura y fantasía': ['Acción', 'Aventura', 'Ciencia Ficción', 'Fantasía', 'Animación'],
  'Historias y emociones': ['Drama', 'Romance', 'Comedia', 'Musical', 'Histórica'],
  'Familia y documental': ['Familia', 'Infantil', 'Documental'],
}
/**
 * The keys must be those of moodTable. The values are genre names, whose icons stand for the whole
 * group.
 */
const iconOf: Record<string, string> = {
  'Tensión y crimen': 'Terror',
  'Aventura y fantasía': 'Aventura',
  'Historias y emociones': 'Romance',
  'Familia y documental': 'Familia',
}

/**
 * Built once, when the module loads. The lookup returns the very objects in genres, which the
 * picker relies on when it compares genres by identity.
 */
const moods = Object.entries(moodTable).map(([name, genreNames]) => ({
  name,
  icon: genreIcon(iconOf[name]!),
  genres: genreNames.map(name => genres.find(genre => genre.name === name)!),
}))

interface Props {
  offered: readonly Genre[]
  currentGenre: Genre
  onGenreSelected: (genre: Genre) => void
}

/** Genres grouped by mood, below the user's favourites. A long press adds a genre to the favourites or removes it. */
export const GenrePicker = observer(({ offered, currentGenre, onGenreSelected }: Props) => {
  const { preferences } = useAppObjects()
  // Compares by identity, so offered must hold the objects from genres and not copies of them.
  const isOffered = (genre: Genre) => offered.includes(genre)
  // A favourite that isn't offered is only hidden here and stays in the preferences.
  const favorites = favoriteGenres(preferences).filter(isOffered)
  const chip = (genre: Genre) => ({
    genre,
    selected: genre === currentGenre,
    onSelect: () => onGenreSelected(genre),
    onLongPress: () => {
      hapticMedium()
      toggleFavoriteGenre(preferences, genre)
    },
  })
  return (
    <div className={styles.picker}>
      {favorites.length > 0 && (
        <section>
          <h2 className={styles.heading}>Favoritos</h2>
          <div className={styles.favorites}>
            {favorites.map(genre => (
              <GenreGroupChip key={genre.name} {...chip(genre)} />
            ))}
          </div>
        </section>
      )}
      <div className={styles.moods}>
        {moods.map(mood => {
          const ofMood = mood.genres.filter(isOffered)
          if (!ofMood[0]) return null
          // A group opens by selecting its first offered genre. If Terror isn't offered, tapping
          // 'Tensión y crimen' selects Misterio, and the group opens once that comes back as
          // currentGenre. Tapping an open group selects its first genre again and doesn't close
          // it.
          const isOpen = ofMood.includes(currentGenre)
          return (
            <section key={mood.name}>
              <FocusTarget
                label={`mood_${mood.name}`}
                className={styles.mood}
                aria-expanded={isOpen}
                onSelect={() => onGenreSelected(ofMood[0]!)}
              >
                <Icon name={mood.icon} size={15} />
                <span>{mood.name}</span>
                <Icon name={isOpen ? 'arrowUp' : 'arrowDown'} size={15} />
              </FocusTarget>
              {isOpen && (
                <div className={styles.genres}>
                  {ofMood.map(genre => (
                    <GenreChip key={genre.name} isFavorite={favorites.includes(genre)} {...chip(genre)} />
                  ))}
                </div>
              )}
            </section>
          )
        })}
      </div>
    </div>
  )
})

/**
 * The chips take out the fields they use themselves and spread the rest onto FocusTarget, so a
 * field added here reaches it too.
 */
interface ChipProps {
  genre: Genre
  selected: boolean
  onSelect: () => void
  onLongPress: () => void
}

/** A genre in a mood group. */
const GenreChip = ({ genre, selected, isFavorite, ...target }: ChipProps & { isFavorite: boolean }) => {
  const place = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // Scrolls no further than needed, and not at all if the chip is in view. This also runs on
    // mount, which matters because opening a group mounts its chips with one already selected.
    if (selected) place.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [selected])
  return (
    <div ref={place} className={styles.place}>
      <FocusTarget {...target} label={`genre_${genre.name}`} className={styles.genre} aria-pressed={selected}>
        <Icon name={genreIcon(genre.name)} size={14} />
        <span>{genre.name}</span>
        {isFavorite && <Icon name="done" size={12} />}
      </FocusTarget>
    </div>
  )
}

/** One of the user's favourite genres, which are listed above the moods. */
const GenreGroupChip = ({ genre, selected, ...target }: ChipProps) => (
  <FocusTarget
    {...target}
    label={`favorite_genre_${genre.name}`}
    className={styles.favorite}
    aria-pressed={selected}
  >
    <Icon name={genreIcon(genre.name)} size={15} />
    {genre.name}
  </FocusTarget>
)

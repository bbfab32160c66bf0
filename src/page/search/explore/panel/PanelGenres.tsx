/*
 * Shows a bar for picking a kind and a genre above a grid of titles for the current choice. The
 * bar has two forms: all chips while the user is choosing, or a single line once isGenreChosen is
 * set, where both the chip and the button lead back to choosing. Selections go to ExploreState,
 * and the grid gets its titles from that state through ChosenTitles, so it stays in place under
 * either form.
 */
import { observer } from 'mobx-react-lite'
import type { TitleKind } from '../../../../core/catalog'
import { genres } from '../../../../core/discovery/genres'
import type { HomeTitle } from '../../../discovery/HomeLists'
import { useOwnCopy } from '../../../discovery/useIsOwned'
import { FocusTarget } from '../../../ui/focus'
import { Icon } from '../../../ui/icons/Icon'
import { CatalogSkeletonGrid } from '../../../ui/states/CatalogSkeletonGrid'
import { ChosenTitles } from '../ChosenTitles'
import type { ExploreState } from '../ExploreState'
import { openGenreTitle } from '../openGenreTitle'
import { TmdbGridCard } from './cards'
import styles from './PanelGenres.module.css'

/**
 * This order is the order of the chips. Each name must match one in genres exactly, since the
 * assertion hides a failed lookup from the compiler. The entries are the very objects in genres,
 * as the identity checks in GenreChooser need.
 */
const offered = [
  'Acción',
  'Aventura',
  'Comedia',
  'Drama',
  'Terror',
  'Ciencia Ficción',
  'Animación',
  'Romance',
  'Crimen',
  'Documental',
  'Histórica',
  'Familia',
  'Suspense',
].map(name => genres.find(genre => genre.name === name)!)

/**
 * The Record type makes the compiler ask for a name for each TitleKind.
 */
const kindNames: Record<TitleKind, string> = { movie: 'Películas', series: 'Series' }

/** Genres to choose from, and popular titles in the chosen one. */
export const PanelGenres = observer(({ explore }: { explore: ExploreState }) => (
  <>
    {explore.isGenreChosen ? <ChosenGenre explore={explore} /> : <GenreChooser explore={explore} />}
    <GenreGrid explore={explore} />
  </>
))

/**
 * A genre gets a chip only if it is both in the fixed list and in explore.genres. The current
 * genre may therefore have no chip here, and then none is marked as selected.
 */
const GenreChooser = observer(({ explore }: { explore: ExploreState }) => (
  <div className={styles.chooser}>
    {(['movie', 'series'] as const).map(kind => (
      <MediaKindChip
        key={kind}
        label={kindNames[kind]}
        selected={explore.kind === kind}
        onSelect={() => explore.selectKind(kind)}
      />
    ))}
    <i className={styles.line} />
    <div className={styles.genres}>
      {offered
        .filter(genre => explore.genres.includes(genre))
        .map(genre => (
          <MediaKindChip
            key={genre.name}
            label={genre.name}
            selected={explore.genre === genre}
            onSelect={() => explore.selectGenre(genre)}
          />
        ))}
    </div>
  </div>
))

interface ChipProps {
  label: string
  selected: boolean
  onSelect: () => void
}

/**
 * The label is both the visible text and part of the focus label: Drama gives chip_Drama. Changing
 * the text changes the focus label too.
 */
const MediaKindChip = ({ label, selected, onSelect }: ChipProps) => (
  <FocusTarget label={`chip_${label}`} className={styles.chip} aria-pressed={selected} onSelect={onSelect}>
    <span>{label}</span>
  </FocusTarget>
)

/** The chosen genre on a single line, with a button for choosing another one. */
const ChosenGenre = observer(({ explore }: { explore: ExploreState }) => (
  <div className={styles.chooser}>
    <MediaKindChip label={explore.genre.name} selected onSelect={explore.chooseAnotherGenre} />
    <span className={styles.kind}>· {kindNames[explore.kind]}</span>
    <FocusTarget label="change_genre" className={styles.change} onSelect={explore.chooseAnotherGenre}>
      <span>
        <Icon name="swap" size={14} />
        cambiar
      </span>
    </FocusTarget>
  </div>
))

/**
 * The key of the grid joins genre and kind, so going from films to series of one genre builds a
 * new grid instead of reusing the old one. The index in each cell's key keeps the keys distinct if
 * an id occurs twice.
 */
const GenreGrid = observer(({ explore }: { explore: ExploreState }) => (
  <ChosenTitles
    explore={explore}
    waiting={
      <div className={styles.waiting}>
        <CatalogSkeletonGrid columns={5} childAspectRatio={2 / 3} padding={noPadding} />
      </div>
    }
    nothing="Sin resultados para este género"
  >
    {({ items }) => (
      <div className={styles.grid} key={`${explore.genre.name} ${explore.kind}`}>
        {items.map((title, index) => (
          <div key={`${title.id}_${index}`} className={styles.cell}>
            <GenreTitle title={title} />
          </div>
        ))}
      </div>
    )}
  </ChosenTitles>
))

/**
 * Read only when GenreGrid renders, by which time the module has finished loading, so it may be
 * declared below it. As a module constant, it is the same object on each render.
 */
const noPadding = { left: 0, top: 0, right: 0, bottom: 0 }

const GenreTitle = observer(({ title }: { title: HomeTitle }) => {
  // The copy decides the owned mark and is also handed to openGenreTitle, which uses it only if
  // the title has no item of its own. The year is cut from the first date that isn't empty:
  // 2021-09-15 gives 2021.
  const copy = useOwnCopy(title)
  return (
    <TmdbGridCard
      title={title.title}
      year={(title.release_date || title.first_air_date).slice(0, 4)}
      picture={title.poster_path}
      owned={copy !== undefined}
      onSelect={() => void openGenreTitle(title, copy)}
    />
  )
})

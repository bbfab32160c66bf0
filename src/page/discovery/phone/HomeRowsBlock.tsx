import { observer } from 'mobx-react-lite'
import type { TitleKind } from '../../../core/catalog'
import { ChoiceChip } from '../../ui/chips/chips'
import { keyOfTitle } from '../HomeLists'
import styles from './HomeRowsBlock.module.css'
import type { HomeState } from './HomeState'
import { HomePoster, PosterRow, PosterSkeletons } from './PosterRow'

interface Props {
  home: HomeState
}

const texts = {
  movie: {
    heading: 'Cine',
    nothing: {
      trending: 'No hay películas disponibles',
      discover: 'No hay películas en tus grupos favoritos',
    },
  },
  series: {
    heading: 'Series',
    nothing: {
      trending: 'No hay series disponibles',
      discover: 'No hay series en tus grupos favoritos',
    },
  },
}

/** A row of films and one of series, with two chips to choose what they show; see `HomeRowsMode`. */
export const HomeRowsBlock = observer(({ home }: Props) => {
  const { lists, featured } = home
  const hasTitles = lists.hasKey !== false || featured.isLoading || featured.items.length > 0
  return hasTitles ? <Rows home={home} /> : null
})

const Rows = observer(({ home }: Props) => (
  <div>
    <div className={styles.modes}>
      <ChoiceChip
        selected={home.rowsMode === 'trending'}
        label="mode_trending"
        onSelect={() => home.setRowsMode('trending')}
      >
        {home.lists.hasKey === false ? '🎬 Novedades' : '🎬 Tendencias'}
      </ChoiceChip>
      <ChoiceChip
        selected={home.rowsMode === 'discover'}
        label="mode_discover"
        onSelect={() => home.setRowsMode('discover')}
      >
        ✨ Descubre
      </ChoiceChip>
    </div>
    <HomeMoviesRow home={home} />
    <HomeSeriesRow home={home} />
  </div>
))

const HomeMoviesRow = (props: Props) => <RowOfKind {...props} kind="movie" />
const HomeSeriesRow = (props: Props) => <RowOfKind {...props} kind="series" />

const RowOfKind = observer(({ kind, home }: Props & { kind: TitleKind }) => {
  const { items, isLoading } = home.rows[home.rowsMode][kind]
  const { heading, nothing } = texts[kind]
  // The user's own list may have only films or only series; the other row is then hidden.
  if (items.length === 0 && !isLoading && !home.lists.hasKey && home.rowsMode === 'trending') return null
  return (
    <section className={styles.section}>
      <h2 className={styles.heading}>{heading}</h2>
      {items.length > 0 ? (
        <PosterRow key={home.rowsMode}>
          {items.map(title => (
            <HomePoster key={keyOfTitle(title)} title={title} />
          ))}
        </PosterRow>
      ) : isLoading ? (
        <PosterSkeletons />
      ) : (
        <p className={styles.nothing}>{nothing[home.rowsMode]}</p>
      )}
    </section>
  )
})

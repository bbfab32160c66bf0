import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { type StreamItem, streamItemKey } from '../../../core/catalog'
import { shownTitle } from '../../../core/titles/shownTitle'
import { openTitleDetails } from '../../details/openTitleDetails'
import { ChoiceChip } from '../../ui/chips/chips'
import { useAppObjects } from '../../window/AppObjects'
import styles from './HomeRowsBlock.module.css'
import type { HomeState } from './HomeState'
import { HomePoster, PosterRow, PosterSkeletons, usePosterWidth } from './PosterRow'
import { pickFavoriteGroupItems } from './pickFavoriteGroupItems'
import { TitledPoster } from './TitledPoster'

interface Props {
  home: HomeState
}

const texts = {
  movies: {
    heading: 'Cine',
    noTrending: 'No hay películas disponibles',
    noPicks: 'No hay películas en tus grupos favoritos',
  },
  series: {
    heading: 'Series',
    noTrending: 'No hay series disponibles',
    noPicks: 'No hay series en tus grupos favoritos',
  },
}

/** A row of films and one of series: what everybody watches, or picks from the user's favourite groups. */
export const HomeRowsBlock = observer(({ home }: Props) => (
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

const HomeMoviesRow = (props: Props) => <HomeRow {...props} kind="movies" />
const HomeSeriesRow = (props: Props) => <HomeRow {...props} kind="series" />

const HomeRow = observer(({ kind, home }: RowProps & Props) => (
  <section className={styles.section}>
    <h2 className={styles.heading}>{texts[kind].heading}</h2>
    {home.rowsMode === 'trending' ? <TrendingRow kind={kind} home={home} /> : <FavoritesRow kind={kind} />}
  </section>
))

interface RowProps {
  kind: 'movies' | 'series'
}

const TrendingRow = observer(({ kind, home }: RowProps & Props) => {
  const { items, isLoading } = home.trending[kind]
  if (items.length === 0) {
    return isLoading ? <PosterSkeletons /> : <p className={styles.nothing}>{texts[kind].noTrending}</p>
  }
  return (
    <PosterRow>
      {items.map(title => (
        <HomePoster key={title.id} title={title} />
      ))}
    </PosterRow>
  )
})

const FavoritesRow = observer(({ kind }: RowProps) => {
  const app = useAppObjects()
  const width = usePosterWidth()
  const { favorites, edition } = app.catalog
  const groups = favorites.groupsOf(kind)
  const [items, setItems] = useState<readonly StreamItem[]>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: other items may be in the groups
  useEffect(() => {
    let isWanted = true
    pickFavoriteGroupItems(app, kind, groups)
      .catch(() => [])
      .then(picks => isWanted && setItems(picks))
    return () => {
      isWanted = false
    }
  }, [app, kind, groups, edition])
  if (!items) return <PosterSkeletons />
  if (items.length === 0) return <p className={styles.nothing}>{texts[kind].noPicks}</p>
  return (
    <PosterRow>
      {items.map(item => (
        <TitledPoster
          key={streamItemKey(item)}
          title={shownTitle(item.name)}
          titleLines={2}
          picture={item.logo}
          icon={kind === 'series' ? 'series' : 'movie'}
          width={width}
          onSelect={() => void openTitleDetails(item)}
        />
      ))}
    </PosterRow>
  )
})

import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { useHasMetadataKey } from '../../../discovery/useHasMetadataKey'
import { ProgressRing } from '../../../ui/states/ProgressRing'
import { StateMessage } from '../../../ui/states/StateMessage'
import { useCatalog } from '../../../window/AppObjects'
import { bilingual } from '../../../window/language'
import { useSectionVisits } from '../../../window/SectionScope'
import type { ExploreState } from '../ExploreState'
import { ResultsHeading } from '../ResultsHeading'
import { CatalogueResultRow } from './CatalogueResultRow'
import styles from './ExploreResultsView.module.css'
import { PagedTitleRow, ResultsLoadingGrid } from './PagedTitleRow'

/** What a search has found in the user's lists, or the titles of the chosen genre. */
export const ExploreResultsView = observer(({ explore }: { explore: ExploreState }) => {
  if (explore.isWaitingShown) {
    return (
      <div className={styles.waiting}>
        <ProgressRing />
      </div>
    )
  }
  return explore.mode === 'genre' ? <GenreResults explore={explore} /> : <VoiceResults explore={explore} />
})

const VoiceResults = observer(({ explore }: { explore: ExploreState }) => {
  const { result, query } = explore
  const hasList = useCatalog().activeProviderId !== undefined
  if (!result) {
    return (
      <StateMessage
        icon="microphone"
        title="Toca el micrófono, usa la búsqueda por texto o describe lo que quieres ver."
        text="Te mostraremos coincidencias de tu catálogo."
      />
    )
  }
  const { live, movies, series } = result
  if (live.length + movies.length + series.length === 0) {
    return (
      <StateMessage
        icon="searchEmpty"
        title="Sin resultados para"
        text={hasList ? `"${query}"` : `"${query}". Añade una lista para empezar.`}
      />
    )
  }
  return (
    <div className={styles.rows} key={query}>
      <ResultsHeading explore={explore} />
      <CatalogueResultRow title="📡  TV EN VIVO" items={live} />
      <CatalogueResultRow title="🎬  PELÍCULAS" items={movies} />
      <CatalogueResultRow title="📺  SERIES" items={series} />
    </div>
  )
})

const GenreResults = observer(({ explore }: { explore: ExploreState }) => {
  const { genre, kind, titles, loadTitles } = explore
  const hasKey = useHasMetadataKey()
  // biome-ignore lint/correctness/useExhaustiveDependencies: other titles are to be loaded for them
  useEffect(loadTitles, [loadTitles, genre, kind])
  useSectionVisits({ onShownAgain: loadTitles })
  const isMovie = kind === 'movie'
  const title = `${isMovie ? '🎬  Películas' : '📺  Series'} de ${genre.name}`
  if (titles?.titles.length) return <PagedTitleRow title={title} titles={titles} />
  if (!titles || titles.phase === 'loading') return <ResultsLoadingGrid title={title} />
  if (titles.phase === 'loaded') {
    return <StateMessage icon="searchEmpty" title="No hay resultados para este género." />
  }
  return (
    <StateMessage
      error
      icon="cloudOff"
      title={isMovie ? 'No se pudieron cargar las películas.' : 'No se pudieron cargar las series.'}
      text={hasKey ? undefined : 'Falta la clave de TMDB'}
      action={{ label: bilingual('Reintentar', 'Retry'), icon: 'refresh', onSelect: loadTitles }}
    />
  )
})

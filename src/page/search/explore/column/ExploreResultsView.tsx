/*
 * Chooses what fills the results area: a ring while waiting is shown, otherwise genre titles or
 * search results, according to the mode. Search results come split into live, films and series,
 * and each part goes to its own row. Genre titles pass through ChosenTitles, which is given a
 * placeholder, a text for the empty case and a function that renders the titles.
 */
import { observer } from 'mobx-react-lite'
import { ProgressRing } from '../../../ui/states/ProgressRing'
import { StateMessage } from '../../../ui/states/StateMessage'
import { useCatalog } from '../../../window/AppObjects'
import { ChosenTitles } from '../ChosenTitles'
import type { ExploreState } from '../ExploreState'
import { ResultsHeading } from '../ResultsHeading'
import { CatalogResultRow } from './CatalogResultRow'
import styles from './ExploreResultsView.module.css'
import { PagedTitleRow, ResultsLoadingGrid } from './PagedTitleRow'

/** Search results from the user's lists, or the titles of the chosen genre. */
export const ExploreResultsView = observer(({ explore }: { explore: ExploreState }) => {
  // Waiting is checked before the mode, so the ring also replaces results of an earlier search.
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
  // With no active provider, an empty result also invites the user to add a list.
  const hasList = useCatalog().activeProviderId !== undefined
  // A missing result gives the prompt to search, whereas a result with three empty lists gives the
  // message about no matches.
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
  // The query is the key of the rows, so a new query mounts them afresh and a row expanded for the
  // previous one starts collapsed.
  return (
    <div className={styles.rows} key={query}>
      <ResultsHeading explore={explore} />
      <CatalogResultRow title="📡  TV EN VIVO" items={live} />
      <CatalogResultRow title="🎬  PELÍCULAS" items={movies} />
      <CatalogResultRow title="📺  SERIES" items={series} />
    </div>
  )
})

const GenreResults = observer(({ explore }: { explore: ExploreState }) => {
  const title = `${explore.kind === 'movie' ? '🎬  Películas' : '📺  Series'} de ${explore.genre.name}`
  return (
    <ChosenTitles
      explore={explore}
      waiting={<ResultsLoadingGrid title={title} />}
      nothing="No hay resultados para este género."
    >
      {titles => <PagedTitleRow title={title} titles={titles} />}
    </ChosenTitles>
  )
})

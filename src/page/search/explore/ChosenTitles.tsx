import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect } from 'react'
import type { GenreTitles } from '../../discovery/genres/GenreTitles'
import { StateMessage } from '../../ui/states/StateMessage'
import { bilingual } from '../../window/language'
import { useSectionVisits } from '../../window/SectionScope'
import type { ExploreState } from './ExploreState'

interface Props {
  explore: ExploreState
  /** Shown while titles are loading. */
  waiting: ReactNode
  /** Text for a genre without titles. */
  nothing: string
  children: (titles: GenreTitles) => ReactNode
}

/** The titles of the chosen genre and kind, loaded when they are first shown, or the reason why there are none. */
export const ChosenTitles = observer(({ explore, waiting, nothing, children }: Props) => {
  const { genre, kind, titles, edition, loadTitles } = explore
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these needs other titles
  useEffect(loadTitles, [loadTitles, genre, kind, edition])
  useSectionVisits({ onShownAgain: loadTitles })
  if (titles?.items.length) return children(titles)
  if (!titles || titles.isLoading) return waiting
  if (!titles.hasFailed) return <StateMessage icon="searchEmpty" title={nothing} />
  return (
    <StateMessage
      error
      icon="cloudOff"
      title={`No se pudieron cargar las ${kind === 'movie' ? 'películas' : 'series'}.`}
      action={{ label: bilingual('Reintentar', 'Retry'), icon: 'refresh', onSelect: loadTitles }}
    />
  )
})

/*
 * Fills the search panel while there are no results to show. A `FavoriteGroupSuggestions` object,
 * made once per mount, loads the titles and exposes them as rows; the component reads those rows
 * and asks for a refresh when the groups or the catalogue change or the section is shown again.
 * Depending on that state it draws a progress ring, a hint on what to do next, or the rows of
 * cards.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { type StreamItem, streamItemKey } from '../../../../core/catalog'
import { shownTitle } from '../../../../core/titles/shownTitle'
import { openCatalogItem } from '../../../discovery/openCatalogItem'
import { Icon } from '../../../ui/icons/Icon'
import { ProgressRing } from '../../../ui/states/ProgressRing'
import { StateMessage } from '../../../ui/states/StateMessage'
import { useAppObjects } from '../../../window/AppObjects'
import { useSectionVisits } from '../../../window/SectionScope'
import { FavoriteGroupSuggestions } from '../../FavoriteGroupSuggestions'
import type { ExploreState } from '../ExploreState'
import { GeminiStatusChip } from '../GeminiStatusChip'
import { SearchSuggestionCard } from './cards'
import styles from './PanelSuggestions.module.css'

/** Shown before a search: picks of the day from the user's favourite groups. */
export const PanelSuggestions = observer(({ explore }: { explore: ExploreState }) => {
  const { catalog, device } = useAppObjects()
  // The initializer runs on the first render only. The object has to stay the same, since it holds
  // the loaded rows and the effect below depends on it.
  const [picks] = useState(
    () =>
      new FavoriteGroupSuggestions(catalog, device.search, {
        titlesPerKind: 12,
        // Month and day make the number: 5 March gives 100 * 3 + 5 = 305, and 31 December gives
        // 1231. `getMonth` counts from 0, hence the 1. The number is the same all day and differs
        // for each date within a year.
        seed: day => 100 * (day.getMonth() + 1) + day.getDate(),
      }),
  )
  // Read during the render so that the observer notices changes and the effect below gets new
  // dependencies.
  const { movieGroups, seriesGroups, rows } = picks
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new edition may have other titles in the groups
  useEffect(() => void picks.refresh(), [picks, movieGroups, seriesGroups, catalog.edition])
  // Covers the case in which the panel stays mounted while hidden, as the effect above does not
  // run again then.
  useSectionVisits({ onShownAgain: () => void picks.refresh() })

  // The ring replaces the picks while a search is waiting, even if there are rows. Loading the
  // picks shows it only when there are none yet, so a refresh leaves the old rows in sight.
  if (explore.isWaitingShown || (picks.isLoading && rows.length === 0)) {
    return (
      <div className={styles.waiting}>
        <ProgressRing />
      </div>
    )
  }
  // Reached only after loading. The hint depends on whether there is an active list: without one,
  // the user has to add it before favourite groups can help.
  if (rows.length === 0) {
    return (
      <StateMessage
        icon="microphone"
        title="Habla o escribe para buscar en tu catálogo"
        text={
          catalog.activeProviderId === undefined
            ? 'Añade una lista para empezar.'
            : 'Marca grupos de películas o series como favoritos y aquí verás algunos de sus títulos.'
        }
      />
    )
  }
  return (
    <div className={styles.picks}>
      {rows.map(({ kind, items }) => (
        <section key={kind}>
          <GroupSectionHeader kind={kind} />
          <div className={styles.row}>
            {items.map(item => (
              <Pick key={streamItemKey(item)} item={item} />
            ))}
          </div>
        </section>
      ))}
      <GeminiStatusChip />
    </div>
  )
})

const GroupSectionHeader = ({ kind }: { kind: 'movies' | 'series' }) => (
  <h2 className={styles.heading}>
    <Icon name={kind === 'movies' ? 'movie' : 'series'} size={12} />
    {kind === 'movies' ? 'Películas de tus grupos' : 'Series de tus grupos'}
  </h2>
)

const Pick = ({ item }: { item: StreamItem }) => {
  // Opened without a channel list, since these rows hold just films and series.
  const app = useAppObjects()
  return (
    <SearchSuggestionCard
      title={shownTitle(item)}
      picture={item.logo}
      onSelect={() => void openCatalogItem(app, item)}
    />
  )
}

/*
 * Lists the content kinds in the settings, each with a summary of its group filter, and opens the
 * filter manager for the chosen one. Each row has its own GroupFilterState, so an edit to one kind
 * leaves the others alone. The component observes the provider, the sync state and the patterns,
 * and renders again when they change.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { ContentKind } from '../../../core/catalog'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { SettingsRow } from '../../ui/rows/SettingsRow'
import { useCatalog } from '../../window/AppObjects'
import styles from './CategoryFiltersSection.module.css'
import { GroupFilterState } from './GroupFilterState'
import { groupFilterDialogs } from './groupFilterDialogs'
import { onlyHidesGroups, settingsGroupFiltersSummary } from './groupFiltersSummary'

const kinds: { kind: ContentKind; name: string; icon: IconName }[] = [
  { kind: 'live', name: 'En vivo', icon: 'live' },
  { kind: 'movies', name: 'Películas', icon: 'movie' },
  { kind: 'series', name: 'Series', icon: 'series' },
]

/** Section of the settings with the active provider's group filters, one for each content kind. */
export const CategoryFiltersSection = observer(() => {
  const catalog = useCatalog()
  const { activeProvider, activeProviderId } = catalog
  // Created once and kept across renders. Building them during each render would discard the
  // patterns they hold.
  const [filters] = useState(() =>
    kinds.map(row => ({ ...row, filter: new GroupFilterState(row.kind, catalog, groupFilterDialogs) })),
  )
  // The provider id is compared with undefined, so an id of 0 still counts as active. A missing or
  // empty name falls back to the id: provider 7 appears as "Lista #7". During a sync the summary
  // is replaced, but the row can still be selected.
  return (
    <div>
      <div className={styles.heading}>
        <Icon name="filter" size={20} />
        <div>
          <h3 className={styles.title}>Filtros de categorías</h3>
          <p className={styles.subtitle}>
            {activeProviderId === undefined
              ? 'Selecciona una lista IPTV para gestionar filtros'
              : `Lista activa: ${activeProvider?.name || `Lista #${activeProviderId}`}`}
          </p>
        </div>
      </div>
      {filters.map(({ kind, name, icon, filter }) => (
        <div key={kind} className={styles.row} data-filters={toneOf(filter)}>
          <SettingsRow
            icon={icon}
            title={name}
            subtitle={
              <span className={styles.summary}>
                {catalog.isSyncing ? 'Cargando…' : settingsGroupFiltersSummary(filter.patterns)}
              </span>
            }
            disabled={activeProviderId === undefined}
            onSelect={() => void filter.editGroupFilters()}
          />
        </div>
      ))}
    </div>
  )
})

function toneOf({ patterns }: GroupFilterState): 'some' | 'hides' | undefined {
  // With no patterns the result is undefined, and React then leaves out the `data-filters`
  // attribute.
  if (patterns.include.length + patterns.exclude.length === 0) return undefined
  return onlyHidesGroups(patterns) ? 'hides' : 'some'
}

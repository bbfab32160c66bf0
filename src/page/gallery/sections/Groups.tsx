/*
 * Tries out the filtering of groups by prefix: filter strips, the two filter dialogs and the
 * settings card, together with a sortable list of favourite groups. Strips and dialogs share one
 * pair of include and exclude lists in React state. The settings cards don't use it; each reads
 * and changes its own sample catalog through a context. The favourites are a third, separate
 * state.
 */
import { observable, runInAction } from 'mobx'
import { useState } from 'react'
import type { GroupPatterns } from '../../../core/groups/prefixFilter'
import { readUserPreferences } from '../../../core/userPreferences'
import { CategoryFiltersSection } from '../../library/groups/CategoryFiltersSection'
import { GroupFilterStrip } from '../../library/groups/GroupFilterStrip'
import { groupFilterDialogs } from '../../library/groups/groupFilterDialogs'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { Icon } from '../../ui/icons/Icon'
import { ReorderableList, SwipeRow } from '../../ui/lists'
import { replaceSnackBar } from '../../ui/routes'
import { SettingsSectionCard } from '../../ui/rows/SettingsCard'
import { type AppObjects, AppObjectsContext } from '../../window/AppObjects'
import styles from '../gallery.module.css'

/**
 * The names cover three forms: a prefix with a bar, a prefix with only a space, and no prefix. The
 * first three also serve as the initial favourites.
 */
const groupNames = [
  'ES| Noticias',
  'ES| Deportes',
  'ES| Cine',
  'UK| News',
  'UK| Sport',
  'FR Info',
  'FR Films',
  'Varios',
]
/** The part of the catalog that the settings need. */
const settingsOf = (providers: { id: number; name: string }[]) => {
  // `deep: false` makes MobX track the properties but not the insides of their values. A change to
  // the preferences is therefore noticed only when the whole object is replaced, as the update
  // below does. With an empty provider list, the active provider and its id are undefined.
  const catalog = observable.object(
    {
      activeProvider: providers[0],
      activeProviderId: providers[0]?.id,
      isSyncing: false,
      // Ignores the content kind, so each kind offers the same groups.
      groupNamesForContentKind: () => groupNames,
      preferences: {
        ...readUserPreferences({}),
        liveGroupIncludeFiltersByProvider: { 1: ['ES', 'UK'] },
        moviesGroupExcludeFiltersByProvider: { 1: ['XXX'] },
      },
      // The result of `change` is laid over the stored preferences, so it needs to hold only the
      // changed keys. Returning just new live filters keeps the movie filters.
      async updateUserPreferences(change: (stored: object) => object) {
        // The action groups the write for MobX, which expects observed state to be changed inside
        // one.
        runInAction(() =>
          Object.assign(catalog, { preferences: { ...catalog.preferences, ...change(catalog.preferences) } }),
        )
      },
    },
    {},
    { deep: false },
  )
  // The settings get a catalog and nothing else; the cast hides this from the compiler.
  return { catalog } as unknown as AppObjects
}

const nothing: GroupPatterns = { include: [], exclude: [] }

/** Blocks for filtering groups by prefix, and for sorting the favourite groups. */
export const Groups = () => {
  // Shown by the first strip only. The other two strips have fixed patterns, yet share its
  // handlers, so clearing or managing from them changes the first.
  const [patterns, setPatterns] = useState<GroupPatterns>({ include: ['ES'], exclude: ['XXX'] })
  // One card has a provider whose id 1 matches the keys of the sample filters, and one has no
  // provider. They are kept in state because new catalogs on each render would lose the changes
  // made in the cards.
  const [settings] = useState(() => [settingsOf([{ id: 1, name: 'Casa de Vera' }]), settingsOf([])])
  // Reordering replaces the whole array, and a swipe removes by name. Names are also the row keys,
  // so they must be unique.
  const [favorites, setFavorites] = useState(groupNames.slice(0, 3))
  // Waits for a dialog and shows its raw result. Undefined means that it was cancelled, and the
  // patterns then stay as they were.
  const ask = async (answer: Promise<GroupPatterns | undefined>) => {
    const chosen = await answer
    replaceSnackBar(chosen ? JSON.stringify(chosen) : 'cancelled')
    if (chosen) setPatterns(chosen)
  }
  // Passes the current patterns, so the dialog starts from the last accepted choice.
  const manage = () => ask(groupFilterDialogs.showGroupFilterManagerDialog(groupNames, patterns))
  return (
    <div className={styles.column}>
      {[patterns, nothing, { include: [], exclude: ['XXX'] }].map((shown, index) => (
        <GroupFilterStrip
          key={index}
          patterns={shown}
          onManage={manage}
          onClear={() => setPatterns(nothing)}
        />
      ))}
      <div className={styles.states}>
        <FormActionButton label="Gestionar filtros" onSelect={manage} />
        <FormActionButton
          label="Filtrar"
          variant="outlined"
          onSelect={() =>
            ask(groupFilterDialogs.showGroupFilterFromGroupDialog(groupNames, patterns, 'UK| News'))
          }
        />
      </div>
      <div style={{ height: 140 }}>
        <ReorderableList items={favorites} rowHeight={44} onReorder={setFavorites}>
          {(name, handle) => (
            <SwipeRow
              key={name}
              toward="right"
              removes
              behind={<Icon name="delete" />}
              onSwiped={() => setFavorites(favorites.filter(other => other !== name))}
            >
              <div className={styles.row} style={{ justifyContent: 'space-between', height: '100%' }}>
                {name}
                <span {...handle}>
                  <Icon name="dragHandle" />
                </span>
              </div>
            </SwipeRow>
          )}
        </ReorderableList>
      </div>
      {settings.map((objects, index) => (
        <AppObjectsContext key={index} value={objects}>
          <SettingsSectionCard>
            <CategoryFiltersSection />
          </SettingsSectionCard>
        </AppObjectsContext>
      ))}
    </div>
  )
}

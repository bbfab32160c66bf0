/*
 * Tests how the group filter state loads, applies and stores patterns per provider. `listsOf`
 * builds a filter on an in-memory host whose loads stay pending until the test finishes them,
 * which lets a test change the provider or dispose the filter while a load is under way. Dialog
 * answers are set on the host beforehand, and stored preferences are read back through a function.
 */
import { expect, test } from 'vitest'
import type { GroupPatterns } from '../../core/groups/prefixFilter'
import { type GroupFilterPreferences, GroupFilterState } from './GroupFilterState'

/**
 * Each pair gives a provider id and its include patterns for live groups; everything else starts
 * empty.
 */
function listsOf(...live: [provider: string, include: string[]][]) {
  let stored: GroupFilterPreferences = {
    liveGroupIncludeFiltersByProvider: Object.fromEntries(live),
    liveGroupExcludeFiltersByProvider: {},
    moviesGroupIncludeFiltersByProvider: {},
    moviesGroupExcludeFiltersByProvider: {},
    seriesGroupIncludeFiltersByProvider: {},
    seriesGroupExcludeFiltersByProvider: {},
  }
  const loads: (() => void)[] = []
  const host = {
    activeProviderId: 3 as number | undefined,
    answer: undefined as GroupPatterns | undefined,
    // A test replaces this to make something happen while the manager dialog is open.
    onDialog: () => {},
    groupNamesForContentKind: () => ['ES| Cine', 'FR Info'],
    loadUserPreferences: () =>
      new Promise<GroupFilterPreferences>(resolve => {
        // Captured when the load starts, so a load finished later still delivers what was stored
        // at that moment.
        const asRead = stored
        loads.push(() => resolve(asRead))
      }),
    async updateUserPreferences(change: (stored: GroupFilterPreferences) => Partial<GroupFilterPreferences>) {
      // Replaces the object rather than changing it, which leaves earlier snapshots intact.
      stored = { ...stored, ...change(stored) }
    },
    async showGroupFilterManagerDialog() {
      host.onDialog()
      return host.answer
    },
    showGroupFilterFromGroupDialog: async () => host.answer,
  }
  const filter = new GroupFilterState('live', host)
  // Finishes the newest load first, so that an older one answers last and would win if the filter
  // simply took the latest arrival. `splice(0)` also empties the queue, so no load is finished
  // twice.
  const finishLoads = () => {
    for (const finish of loads.splice(0).reverse()) finish()
  }
  const reload = async (options?: { force: boolean }) => {
    // Not awaited yet: the load has to be queued before `finishLoads` can resolve it, and awaiting
    // here would wait for ever.
    const done = filter.reloadGroupFilters(options)
    finishLoads()
    await done
  }
  // `stored` is a function because the variable is reassigned by each update.
  return { filter, finishLoads, host, reload, stored: () => stored }
}

test('a screen shows the groups that the active list’s filters let through', async () => {
  const { filter, host, reload } = listsOf(['3', ['es']], ['5', ['fr']])
  await reload()
  expect(filter.applyGroupFilter(['ES| Cine', 'FR Info'])).toEqual(['ES| Cine'])
  host.activeProviderId = 5
  await reload()
  expect(filter.groupPassesFilter('ES| Cine')).toBe(false)
  // Without an active provider even a forced reload keeps the patterns of the last one, here 'fr'.
  host.activeProviderId = undefined
  await reload({ force: true })
  expect(filter.patterns.include).toEqual(['fr'])
})

test('of two loads only the last one counts, and none once the screen is gone', async () => {
  const { filter, finishLoads, host, reload } = listsOf(['3', ['es']], ['5', ['fr']])
  const first = filter.reloadGroupFilters()
  host.activeProviderId = 5
  const second = filter.reloadGroupFilters()
  finishLoads()
  await Promise.all([first, second])
  expect(filter.patterns.include).toEqual(['fr'])

  host.activeProviderId = 3
  const late = filter.reloadGroupFilters()
  // Disposed while the load for provider 3 is pending, so its 'es' must not replace 'fr'.
  filter[Symbol.dispose]()
  finishLoads()
  await late
  expect(filter.patterns.include).toEqual(['fr'])
  // A reload after disposal must still settle; otherwise the test would time out here.
  await reload()
})

test('what the user chooses in a dialog is stored for the list it was opened for', async () => {
  const { filter, host, reload, stored } = listsOf(['5', ['fr']])
  await reload()
  host.answer = { include: ['ES'], exclude: ['XXX'] }
  await filter.createGroupFilterFromGroup('ES| Cine')
  expect(filter.patterns).toEqual(host.answer)
  // Stored under '3', the active provider, which had no entry before.
  expect(stored().liveGroupExcludeFiltersByProvider).toEqual({ '3': ['XXX'] })

  host.answer = { include: [], exclude: ['FR'] }
  // Switches the provider while the dialog is open. The answer must still go to '3', and the
  // include list of '5' must stay ['fr'].
  host.onDialog = () => {
    host.activeProviderId = 5
  }
  await filter.editGroupFilters()
  expect(stored().liveGroupIncludeFiltersByProvider).toEqual({ '3': [], '5': ['fr'] })

  // No answer means the dialog was dismissed, so the stored ['FR'] has to survive.
  host.answer = undefined
  host.onDialog = () => {}
  host.activeProviderId = 3
  await filter.editGroupFilters()
  expect(stored().liveGroupExcludeFiltersByProvider).toEqual({ '3': ['FR'] })
  await filter.clearGroupFilters()
  // Clearing leaves an empty list under '3' rather than removing the key.
  expect(stored().liveGroupExcludeFiltersByProvider).toEqual({ '3': [] })
})

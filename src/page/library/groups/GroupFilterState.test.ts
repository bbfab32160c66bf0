/*
 * Runs GroupFilterState on a fixture catalog with two providers. Both dialogs are replaced by one
 * function that returns what `user.answer` holds, so a test sets the answer before it calls the
 * filter. The tests then check which groups pass and for which provider the patterns are kept.
 */
import { autorun } from 'mobx'
import { expect, test } from 'vitest'
import type { GroupPatterns } from '../../../core/groups/prefixFilter'
import { openCatalog } from '../../data/catalog.fixture'
import { GroupFilterState } from './GroupFilterState'

async function openFilter() {
  const { catalog, provider, addProvider, restart } = await openCatalog()
  await catalog.listsChanged()
  const other = await addProvider('Otra')
  const user = {
    answer: undefined as GroupPatterns | undefined,
    meanwhile: async () => {},
  }
  // Reads the answer only after `meanwhile` has finished, so a test can change the catalog while
  // the dialog counts as open.
  const ask = async () => {
    await user.meanwhile()
    return user.answer
  }
  const filterOf = (state: typeof catalog) =>
    new GroupFilterState('live', state, {
      showGroupFilterManagerDialog: ask,
      showGroupFilterFromGroupDialog: ask,
    })
  return { catalog, provider, other, restart, user, filterOf, filter: filterOf(catalog) }
}

test('shows only the groups that pass the active list’s filters', async () => {
  const { catalog, provider, other, filter, user, filterOf, restart } = await openFilter()
  const shown: string[][] = []
  // Runs once at once and again when the patterns change, so `shown` records each result in order.
  const stop = autorun(() => shown.push(filter.applyGroupFilter(['ES| Cine', 'FR Info'])))
  user.answer = { include: ['es'], exclude: [] }
  await filter.editGroupFilters()
  expect(filter.groupPassesFilter('FR Info')).toBe(false)
  await catalog.activateProvider(other.id)
  await catalog.activateProvider(provider.id)
  user.answer = undefined
  await filter.createGroupFilterFromGroup('FR Info')
  stop()
  const all = ['ES| Cine', 'FR Info']
  // The entries stand for the start, the edit, the switch to the other provider and the return.
  // The cancelled dialog adds none.
  expect(shown).toEqual([all, ['ES| Cine'], all, ['ES| Cine']])

  const again = restart()
  await again.listsChanged()
  const kept = filterOf(again)
  expect(kept.patterns).toEqual({ include: ['es'], exclude: [] })
  await kept.clearGroupFilters()
  expect(kept.patterns).toEqual({ include: [], exclude: [] })
})

test('stores a filter for the list that its dialog was opened for', async () => {
  const { catalog, provider, other, filter, user } = await openFilter()
  user.answer = { include: [], exclude: ['XXX'] }
  // Switches providers after the dialog was opened but before it returns its answer.
  user.meanwhile = () => catalog.activateProvider(other.id)
  await filter.createGroupFilterFromGroup('XXX Noche')
  expect(filter.patterns.exclude).toEqual([])
  await catalog.activateProvider(provider.id)
  expect(filter.patterns.exclude).toEqual(['XXX'])
})

/*
 * Runs the group search against a catalogue filled from a fixture, with dialogs that always
 * cancel.
 */
import { expect, test, vi } from 'vitest'
import { openCatalog } from '../../data/catalog.fixture'
import { CatalogGroups } from './CatalogGroups'

test('finds groups in other alphabets without regard to accents and case', async () => {
  const { catalog, provider, store } = await openCatalog()
  const names = ['GR | ΣΕΙΡΕΣ', 'PL | ŚLĄSK', 'TR | DİZİLER']
  await store(
    provider.id,
    'live',
    names.map(categoryName => ({ name: categoryName, categoryName })),
  )
  await catalog.listsChanged()
  const groups = new CatalogGroups('live', catalog, {
    showGroupFilterManagerDialog: async () => undefined,
    showGroupFilterFromGroupDialog: async () => undefined,
  })
  await vi.waitFor(() => expect(groups.names).toEqual(names))
  // Ł has no canonical decomposition, so removing combining marks alone would not make "slask"
  // match. The results are joined in order, so one extra or missing match fails the comparison.
  const found = ['σειρές', 'slask', 'diziler'].flatMap(text => {
    groups.setSearch(text)
    return groups.found
  })
  expect(found).toEqual(names)
})

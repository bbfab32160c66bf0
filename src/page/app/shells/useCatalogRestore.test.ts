/*
 * Checks when `autoRestoreCatalogIfNeeded` starts an import, using a catalog fixture and a mock in
 * place of the import itself. Each row stores a provider with some channels, then runs the
 * function as at start-up and as on a return to the window.
 */
import { expect, test, vi } from 'vitest'
import type { SyncStatus } from '../../../core/catalog'
import { openCatalog } from '../../data/catalog.fixture'
import type { AppObjects } from '../../window/AppObjects'
import { autoRestoreCatalogIfNeeded } from './useCatalogRestore'

const day = 24 * 60 * 60 * 1000

/**
 * `age` is the time since the last sync in milliseconds. Without it, the list counts as just
 * synced, with status `ok`.
 */
interface Stored {
  items: number
  age?: number
  status?: SyncStatus
}

test.each<[string, Stored, { start: boolean; return: boolean }]>([
  ['a list without items', { items: 0 }, { start: true, return: true }],
  ['only channels', { items: 3 }, { start: false, return: false }],
  ['channels from two days ago', { items: 3, age: 2 * day }, { start: true, return: false }],
  ['an interrupted import', { items: 3, status: 'importing' }, { start: true, return: false }],
])(
  '%s: imported at start-up or when the window resumes',
  async (_what, { items, age = 0, status = 'ok' }, expected) => {
    const { catalog, data, addProvider, store } = await openCatalog()
    const { id } = await addProvider('Casa')
    await data.setActiveProvider(id)
    await data.updateProvider(id, { lastSyncAt: Date.now() - age, lastSyncStatus: status })
    if (items)
      await store(
        id,
        'live',
        Array.from({ length: items }, (_, i) => ({ name: `Canal ${i}` })),
      )
    // Returns undefined, which the function takes as a failed import. As `imports` has no `error`
    // here, no message is shown.
    const restoreCatalogFromDatabase = vi.fn()
    const objects = {
      catalog,
      imports: { isImporting: false, restoreCatalogFromDatabase },
      device: { data },
    } as unknown as AppObjects
    await catalog.listsChanged()

    const imports = async (options: { isStart?: boolean }) => {
      // Both runs share the mock, so calls from the first must not count for the second.
      restoreCatalogFromDatabase.mockClear()
      await autoRestoreCatalogIfNeeded(objects, options)
      return restoreCatalogFromDatabase.mock.calls.length > 0
    }
    expect({ start: await imports({ isStart: true }), return: await imports({}) }).toEqual(expected)
  },
)

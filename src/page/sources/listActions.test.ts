import { afterEach, expect, test } from 'vitest'
import { newProvider } from '../../core/catalog'
import { hideSnackBar, snackBars } from '../ui/routes/snackBar'
import type { AppObjects } from '../window/AppObjects'
import { switchToProvider } from './listActions'

const home = { ...newProvider({ isM3u: false, name: 'Casa' }), id: 1 }
const office = { ...newProvider({ isM3u: false, name: 'Trabajo' }), id: 2 }

afterEach(hideSnackBar)

test.each([
  [
    office,
    'Error al descargar la lista M3U.',
    '“Trabajo” could not be loaded. Error al descargar la lista M3U.',
  ],
  // It was deleted meanwhile.
  [office, undefined, undefined],
  // The shell shows a card.
  [home, 'Error al descargar la lista M3U.', undefined],
])('switching to a list that can’t be loaded says which and why', async (list, error, expected) => {
  const lists = {
    catalog: { activeProvider: home },
    imports: { showList: async () => false, error },
  } as unknown as AppObjects
  await switchToProvider(lists, list)
  expect(snackBars.current?.text).toBe(expected)
})

import { afterEach, expect, test } from 'vitest'
import { newProvider } from '../../core/catalog'
import { hideSnackBar, snackBars } from '../ui/routes/snackBar'
import type { AppObjects } from '../window/AppObjects'
import { isListMissing, switchToProvider } from './listActions'

const home = { ...newProvider({ isM3u: false, name: 'Casa' }), id: 1 }
const office = { ...newProvider({ isM3u: false, name: 'Trabajo' }), id: 2 }

afterEach(hideSnackBar)

const failure = 'Error al descargar la lista M3U.'

test.each([
  ['another list', office, { error: failure, told: `“Trabajo” could not be loaded. ${failure}` }],
  ['a list that was deleted in the meantime', office, { told: undefined }],
  [
    'the current list, which still has content',
    home,
    { error: failure, told: `“Casa” could not be loaded. ${failure}` },
  ],
  ['an empty current list, which has a card', home, { error: failure, hasItems: false, told: undefined }],
])('says which list can’t be loaded, and why: %s', async (_, list, situation) => {
  const { error, hasItems = true, told } = situation as { error?: string; hasItems?: boolean; told?: string }
  const lists = {
    catalog: { activeProvider: home, overview: { hasItems } },
    imports: { showList: async () => false, error, providerId: list.id },
  } as unknown as AppObjects
  await switchToProvider(lists, list)
  expect([snackBars.current?.text, isListMissing(lists)]).toEqual([told, !hasItems])
})

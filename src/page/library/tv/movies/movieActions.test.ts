import { expect, test, vi } from 'vitest'
import { newStreamItem } from '../../../../core/catalog'
import { openTitleDetails } from '../../../details/openTitleDetails'
import type { AppObjects } from '../../../window/AppObjects'
import type { TvLibrary } from '../TvLibraryScreen'
import { movieActions } from './movieActions'

vi.mock('../../../player/startPlayback', () => ({ startPlayback: vi.fn(async () => ({})) }))
vi.mock('../../../details/openTitleDetails', () => ({ openTitleDetails: vi.fn(async () => {}) }))

test('OK on a film leads to its panel, then to its page, and to the panel again after both', async () => {
  const film = newStreamItem({
    type: 'movie',
    name: 'El faro',
    categoryName: 'Cine',
    url: 'http://host/1.mkv',
  })
  const screen = {
    isOpened: false,
    open: () => (screen.isOpened = true),
    close: () => (screen.isOpened = false),
  }
  const focus = { focusPanel: vi.fn(), focusItem: vi.fn() }
  const app = { catalog: { favorites: {} } } as unknown as AppObjects
  const actions = movieActions(app, { screen, focus } as unknown as TvLibrary)
  actions.select(film)
  expect(focus.focusPanel).toHaveBeenCalledTimes(1)
  actions.select(film)
  expect(openTitleDetails).toHaveBeenCalledTimes(1)
  await vi.waitFor(() => expect(focus.focusItem).toHaveBeenCalledTimes(1))
  actions.select(film)
  expect(focus.focusPanel).toHaveBeenCalledTimes(2)
  await actions.play(film)
  actions.select(film)
  expect(focus.focusPanel).toHaveBeenCalledTimes(3)
  expect(openTitleDetails).toHaveBeenCalledTimes(1)
})

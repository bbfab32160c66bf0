import { expect, test, vi } from 'vitest'
import { newProvider, newStreamItem } from '../../../../core/catalog'
import { startPlayback } from '../../../player/startPlayback'
import type { AppObjects } from '../../../window/AppObjects'
import type { TvLibrary } from '../TvLibraryScreen'
import { SeriesPreview } from './SeriesPreview'
import { seriesActions } from './seriesActions'

vi.mock('../../../player/startPlayback', () => ({ startPlayback: vi.fn(async () => ({})) }))

test.each(['new', 'begun'])(
  'the first OK plays an episode from a playlist, %s, and returns to it',
  async state => {
    const episode = newStreamItem({
      type: 'series',
      name: 'Faro S01 E01',
      categoryName: 'Series',
      url: 'http://host/e1.mkv',
      providerId: 7,
    })
    const providers = [{ ...newProvider({ isM3u: true, name: 'Casa' }), id: 7 }]
    const app = {
      catalog: { providers, recents: { watchHistoryRevision: 0 }, favorites: {} },
      device: { data: { findWatchHistoryForStream: async () => [] } },
      seriesInfo: {},
    } as unknown as AppObjects
    const lastWatchedOf = () => (state === 'begun' ? 1 : undefined)
    const screen = { selected: episode, isOpened: false, marks: { lastWatchedOf } }
    const focus = { focusItem: vi.fn() }
    const library = { screen, focus } as unknown as TvLibrary
    const preview = new SeriesPreview(app, library.screen)
    const leave = preview.follow()
    await seriesActions(app, library, preview).select(episode)
    leave()
    expect(startPlayback).toHaveBeenLastCalledWith(
      app,
      { type: 'movie', film: episode },
      { from: 'whereLeft' },
    )
    expect(focus.focusItem).toHaveBeenCalledExactlyOnceWith(episode)
  },
)

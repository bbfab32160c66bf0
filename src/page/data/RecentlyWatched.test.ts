import { expect, test, vi } from 'vitest'
import { streamItemKey } from '../../core/catalog'
import type { ManualClock } from '../../core/clock'
import { numbered, openCatalog } from './catalog.fixture'

test('lists the last watched items first, with the group and adult mark of the stored item', async () => {
  const { catalog, data, store, provider, storeOptions } = await openCatalog()
  const clock = storeOptions.clock as ManualClock
  await store(provider.id, 'live', [{ name: 'Noche', categoryName: 'XXX', isAdultContent: true }])
  await store(provider.id, 'movie', numbered('Film', 2))
  const stored = async (type: 'live' | 'movie') =>
    data.findStreamsPage({ providerId: provider.id, type, limit: 9 })
  const watch = async (streamId: string, type: 'live' | 'movie', isFinished = false) => {
    clock.advance(1000)
    const record = { streamId, type, isFinished, providerId: provider.id, name: 'As watched' }
    await data.saveWatchProgress({ ...record, position: 60, duration: 600 })
  }
  const [channel] = await stored('live')
  const [first, second] = await stored('movie')
  await watch(streamItemKey(channel!), 'live', true)
  await watch('http://tv.example/gone', 'live')
  await watch(streamItemKey(first!), 'movie')
  await watch(String(second!.id), 'movie')
  await watch(streamItemKey(first!), 'movie')
  await watch('99999', 'movie')

  const { recents } = catalog
  await vi.waitFor(() => expect(recents.movies.map(({ name }) => name)).toEqual(['Film 1', 'Film 2']))
  expect(recents.live).toMatchObject([
    { id: 0, name: 'As watched', url: 'http://tv.example/gone', categoryName: '' },
    { id: channel!.id, categoryName: 'XXX', isAdultContent: true },
  ])
  expect(recents.live[0]!.lastWatched).toBeGreaterThan(recents.live[1]!.lastWatched!)

  const look = vi.spyOn(data, 'getStreamsInKeySet')
  await watch(streamItemKey(first!), 'movie', true)
  await vi.waitFor(() => expect(recents.movies.map(({ name }) => name)).toEqual(['Film 2']))
  expect(look).not.toHaveBeenCalled()
})

test('shows the items of the new list after an import', async () => {
  const { catalog, data, store, provider } = await openCatalog()
  await store(provider.id, 'movie', numbered('Film', 1))
  await catalog.listsChanged()
  const [film] = await data.findStreamsPage({ providerId: provider.id, type: 'movie', limit: 1 })
  const record = { providerId: provider.id, streamId: streamItemKey(film!), type: 'movie' } as const
  await data.saveWatchProgress({ ...record, name: 'As watched', position: 60, duration: 600 })
  await vi.waitFor(() => expect(catalog.recents.movies[0]?.categoryName).toBe('Varios'))

  await store(provider.id, 'movie', numbered('Film', 1, { categoryName: 'Cine' }))
  await catalog.itemsChanged()
  await catalog.recents.sync()
  expect(catalog.recents.movies[0]?.categoryName).toBe('Cine')
})

test('reloads once for many simultaneous changes', async () => {
  const { catalog, data } = await openCatalog()
  await catalog.recents.sync()
  const read = vi.spyOn(data, 'getRecentWatchHistoryForAllProviders')
  await Promise.all([1, 2, 3, 4].map(() => catalog.recents.sync()))
  expect(read).toHaveBeenCalledTimes(3)
  const running = catalog.recents.sync()
  await Promise.resolve()
  await Promise.all([running, catalog.recents.sync(), catalog.recents.sync()])
  expect(read).toHaveBeenCalledTimes(9)
})

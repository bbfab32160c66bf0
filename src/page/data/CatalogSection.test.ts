import { expect, test, vi } from 'vitest'
import { allGroups, type SectionFilter } from './CatalogSection'
import { numbered, openCatalog } from './catalog.fixture'

const names = (items: readonly { name: string }[]) => items.map(({ name }) => name)
const filter = (wanted: Partial<SectionFilter> = {}): SectionFilter => ({
  group: allGroups,
  search: '',
  favoritesOnly: false,
  ...wanted,
})

async function openLive(channels = numbered('Canal', 130)) {
  const opened = await openCatalog()
  await opened.store(opened.provider.id, 'live', channels)
  await opened.catalog.syncFromDatabase()
  const { live } = opened.catalog.sections
  await live.bootstrap()
  return { ...opened, live }
}

test('a section is paged through to its end', async () => {
  const { live, data } = await openLive()
  expect(names(live.items)).toEqual(names(numbered('Canal', 60)))
  await Promise.all([live.loadMore(), live.loadMore()])
  expect(live.items).toHaveLength(120)
  await live.loadMore()
  expect(names(live.items)).toEqual(names(numbered('Canal', 130)))
  expect(live.hasMore).toBe(false)
  const read = vi.spyOn(data, 'findStreamsPage')
  await live.loadMore()
  expect(read).not.toHaveBeenCalled()
})

test('of two filters the last one is shown, whichever answer comes first', async () => {
  const { live, data } = await openLive([
    ...numbered('Gol', 2, { categoryName: 'Deportes' }),
    ...numbered('Niños', 2, { categoryName: 'Infantil' }),
  ])
  const read = data.findStreamsPage.bind(data)
  let answerFirst = () => {}
  vi.spyOn(data, 'findStreamsPage').mockImplementationOnce(async page => {
    await new Promise<void>(resolve => {
      answerFirst = resolve
    })
    return read(page)
  })
  const first = live.applyFilter(filter({ group: 'Deportes' }))
  await live.applyFilter(filter({ group: ' infantil ' }))
  answerFirst()
  await first
  expect(names(live.items)).toEqual(['Niños 1', 'Niños 2'])
})

test('a screen gets what it wants to see, also of another list and after an import', async () => {
  const { live, catalog, flags, store, provider, addProvider } = await openLive()
  const stop = live.follow(filter({ group: 'Cine' }))
  await vi.waitFor(() => expect(live.isLoaded).toBe(true))
  expect(live.items).toEqual([])

  flags.begin(false)
  await store(provider.id, 'live', numbered('Nuevo', 200, { categoryName: 'Cine' }))
  await catalog.restoreCatalogOnStart()
  expect(live.items).toEqual([])
  flags.end()
  await vi.waitFor(() => expect(live.items).toHaveLength(60))

  await live.loadMore()
  await catalog.refreshCatalogQuick()
  expect(live.items).toHaveLength(120)
  await live.bootstrap()
  expect(live.items).toHaveLength(120)

  const other = await addProvider('Otra')
  await store(other.id, 'live', numbered('Otro', 1, { categoryName: 'Cine' }))
  await catalog.activateProvider(other.id)
  await vi.waitFor(() => expect(names(live.items)).toEqual(['Otro 1']))

  stop()
  await live.applyFilter(filter())
  expect(live.filter.group).toBe(allGroups)
})

test('two screens of the same section don’t fight over it', async () => {
  const { live } = await openLive(numbered('Gol', 2, { categoryName: 'Deportes' }))
  const stopFirst = live.follow(filter())
  const stopSecond = live.follow(filter({ group: 'Deportes' }))
  expect(live.filter.group).toBe('Deportes')
  stopSecond()
  expect(live.filter.group).toBe(allGroups)
  stopFirst()
})

test('favourites alone follow what the user marks', async () => {
  const { live, catalog } = await openLive()
  const { favorites } = catalog
  await favorites.toggleFavorite(live.items[7]!)
  await favorites.toggleFavorite(live.items[3]!)
  live.follow(filter({ favoritesOnly: true }))
  await vi.waitFor(() => expect(names(live.items)).toEqual(['Canal 4', 'Canal 8']))
  await favorites.toggleFavorite(live.items[0]!)
  await vi.waitFor(() => expect(names(live.items)).toEqual(['Canal 8']))
})

test('neither a missing list nor a failure makes a screen ask again and again', async () => {
  const { live, catalog, data, provider } = await openLive()
  const read = vi.spyOn(data, 'findStreamsPage').mockRejectedValue(new Error('disk'))
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const stop = live.follow(filter({ group: 'Cine' }))
  await vi.waitFor(() => expect(live.hasFailed).toBe(true))
  await live.applyFilter(filter({ group: 'Cine' }))
  await live.loadMore()
  expect(read).toHaveBeenCalledTimes(1)
  expect(live.items).toEqual([])
  stop()

  await catalog.deleteProviderAndSync(provider)
  read.mockClear()
  live.follow(filter({ group: 'Deportes' }))
  await live.bootstrap()
  expect(read).not.toHaveBeenCalled()
  expect(live).toMatchObject({ isLoading: false, isLoaded: false, items: [] })
})

test('a search goes over all groups, and among favourites only over them', async () => {
  const { live, catalog } = await openLive([
    { name: 'La 1 HD', categoryName: 'Deportes' },
    { name: 'La 2', categoryName: 'Infantil' },
    { name: 'Clan', categoryName: 'Infantil' },
  ])
  await live.applyFilter(filter({ group: 'Infantil', search: ' la ' }))
  expect(names(live.items).sort()).toEqual(['Clan', 'La 1 HD', 'La 2'])
  await catalog.favorites.toggleFavorite(live.items.find(({ name }) => name === 'La 2')!)
  await live.applyFilter(filter({ search: 'la', favoritesOnly: true }))
  expect(names(live.items)).toEqual(['La 2'])
})

test('who types faster than a large list is searched waits for the last search only', async () => {
  const { live, data } = await openLive()
  const search = vi.spyOn(data, 'searchSection')
  const typed = ['c', 'ca', 'can', 'canal 13'].map(search => live.applyFilter(filter({ search })))
  await Promise.all(typed)
  expect(names(live.items)).toEqual(['Canal 13', 'Canal 130'])
  expect(search.mock.calls.map(([request]) => request.search)).toEqual(['canal 13'])
})

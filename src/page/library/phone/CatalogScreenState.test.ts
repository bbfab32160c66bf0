import { autorun, runInAction } from 'mobx'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type ContentKind, streamTypeOf, type WatchProgressRecord } from '../../../core/catalog'
import type { ManualClock } from '../../../core/clock'
import type { PreferenceValue } from '../../../core/preferences'
import type { CatalogSearch } from '../../../device/api'
import { allGroups } from '../../data/CatalogSection'
import { numbered, openCatalog } from '../../data/catalog.fixture'
import { CatalogScreenState } from './CatalogScreenState'
import { countText } from './LibrarySearchBox'

const channels = ['ES| Cine', 'ES| Deportes', 'FR Info'].flatMap(categoryName =>
  [1, 2].map(number => ({ name: `${categoryName.slice(4)} ${number}`, categoryName })),
)

async function openScreen({
  kind = 'live' as ContentKind,
  stored = {} as Record<string, PreferenceValue>,
  favoriteGroups = [] as string[],
  watched = [] as string[],
} = {}) {
  const opened = await openCatalog({ stored })
  const { catalog, provider, data, preferences, imports } = opened
  const type = streamTypeOf(kind)
  await opened.store(provider.id, type, channels)
  await catalog.listsChanged()
  await catalog.favorites.setFavoriteGroups(kind, favoriteGroups)
  const items = await data.findStreamsPage({ providerId: provider.id, type, limit: 100 })
  const itemNamed = (name: string) => items.find(item => item.name === name)!
  const watch = (name: string, progress: Partial<WatchProgressRecord> = {}) => {
    const { url: streamId } = itemNamed(name)
    const record = { streamId, providerId: provider.id, type, name, position: 40, duration: 100 }
    return data.saveWatchProgress({ ...record, ...progress })
  }
  for (const name of watched) await watch(name)

  const dialogs = {
    showGroupFilterManagerDialog: async () => ({ include: [], exclude: ['ES'] }),
    showGroupFilterFromGroupDialog: async () => undefined,
  }
  const searchCatalogWithAi = vi.fn<CatalogSearch['searchCatalogWithAi']>()
  const search = { searchCatalogWithAi }
  const screen = new CatalogScreenState(kind, { catalog, data, search, preferences, imports }, dialogs)
  onTestFinished(screen.follow())
  const shows = (...names: string[]) =>
    vi.waitFor(() => expect(screen.items.map(({ name }) => name)).toEqual(names))
  return { ...opened, screen, shows, itemNamed, watch, searchCatalogWithAi }
}

test.each([
  ['all groups', {}, allGroups, 'all'],
  [
    'the first favourite group that still exists',
    { favoriteGroups: ['Gone', 'FR Info'] },
    'FR Info',
    'groups',
  ],
  [
    'the first favourite group, even if all groups were open last',
    { favoriteGroups: ['FR Info', 'ES| Cine'], stored: { live_tv_last_nav: 'all' } },
    'FR Info',
    'groups',
  ],
  ['the favourites', { stored: { live_tv_last_nav: 'favorites' } }, allGroups, 'favorites'],
  [
    'the recently watched',
    { stored: { live_tv_last_nav: 'recent' }, watched: ['Cine 1'] },
    allGroups,
    'recents',
  ],
  ['all groups if nothing was watched', { stored: { live_tv_last_nav: 'recent' } }, allGroups, 'all'],
])('the screen begins with %s', async (_, options, group, tab) => {
  const { screen } = await openScreen(options)
  await vi.waitFor(() => expect(screen.isRestored).toBe(true))
  expect([screen.group, screen.tab]).toEqual([group, tab])
})

test('imports the favourite groups of older versions once', async () => {
  const key = 'live_tv_favorite_groups'
  const { screen, catalog, preferences } = await openScreen({
    stored: { [key]: [' FR Info', '', 'ES| Cine'] },
    favoriteGroups: ['ES| Cine'],
  })
  await vi.waitFor(() => expect(preferences.get(key)).toBeUndefined())
  expect(catalog.favorites.groupsOf('live')).toEqual(['ES| Cine', 'FR Info'])
  await vi.waitFor(() => expect(screen.group).toBe('ES| Cine'))
})

test('remembers the scroll position of each group and tab', async () => {
  const { screen, shows } = await openScreen({ watched: ['Cine 1'] })
  await vi.waitFor(() => expect(screen.items).toHaveLength(6))
  screen.placeInList().firstInSight = 4
  screen.selectGroup('ES| Cine')
  await shows('Cine 1', 'Cine 2')
  expect(screen.groupInSight).toBe('ES| Cine')
  expect(screen.placeInList().firstInSight).toBe(0)
  screen.placeInList().firstInSight = 1
  screen.toggleRecents()
  await shows('Cine 1')
  expect(screen.placeInList().firstInSight).toBe(0)
  screen.selectGroup('ES| Cine')
  await shows('Cine 1', 'Cine 2')
  expect(screen.placeInList().firstInSight).toBe(1)
  screen.showAllGroups()
  await vi.waitFor(() => expect(screen.items).toHaveLength(6))
  expect(screen.groupInSight).toBeUndefined()
  expect(screen.placeInList().firstInSight).toBe(4)
})

test('the recently watched stay until the next tab or group has loaded', async () => {
  const { screen, catalog, shows, itemNamed } = await openScreen({ kind: 'movies', watched: ['Cine 1'] })
  await catalog.favorites.toggleFavorite(itemNamed('nfo 1'))
  await vi.waitFor(() => expect(screen.items).toHaveLength(6))
  for (const [next, found] of [
    [screen.openFavorites, ['nfo 1']],
    [() => screen.selectGroup('ES| Cine'), ['Cine 1', 'Cine 2']],
  ] as const) {
    screen.toggleRecents()
    await shows('Cine 1')
    const seen: string[] = []
    const stop = autorun(() => seen.push(screen.items.map(({ name }) => name).join()))
    next()
    await shows(...found)
    stop()
    expect(new Set(seen)).toEqual(new Set(['Cine 1', found.join()]))
  }
})

test('a search that covers all channels doesn’t filter the recently watched while it loads', async () => {
  const { screen, shows } = await openScreen({ watched: ['Cine 1'] })
  await vi.waitFor(() => expect(screen.items).toHaveLength(6))
  screen.toggleRecents()
  await shows('Cine 1')
  const seen: string[] = []
  onTestFinished(autorun(() => seen.push(screen.items.map(({ name }) => name).join())))
  screen.searchFor('deportes')
  await shows('Deportes 1', 'Deportes 2')
  expect(new Set(seen)).toEqual(new Set(['Cine 1', 'Deportes 1,Deportes 2']))
})

test('selecting a tab or a group ends a search for channels, which would hide its items', async () => {
  const { screen, catalog, itemNamed, shows } = await openScreen({ watched: ['Cine 1'] })
  await catalog.favorites.toggleFavorite(itemNamed('nfo 1'))
  const ways: [() => void, string[]][] = [
    [screen.toggleRecents, ['Cine 1']],
    [screen.toggleRecents, ['Cine 1']],
    [screen.openFavorites, ['nfo 1']],
    [() => screen.selectGroup('ES| Cine'), ['Cine 1', 'Cine 2']],
  ]
  for (const [select, names] of ways) {
    screen.searchFor('deportes')
    await shows('Deportes 1', 'Deportes 2')
    select()
    await shows(...names)
    expect(screen.isSearchOpen).toBe(false)
  }
})

test('starts each search at the top, even a repeated one, and then keeps its position', async () => {
  const { screen, shows } = await openScreen()
  const searchFor = async (words: string, ...found: string[]) => {
    screen.searchFor(words)
    await shows(...found)
    return screen.placeInList().firstInSight
  }
  expect(await searchFor('cine', 'Cine 1', 'Cine 2')).toBe(0)
  screen.placeInList().firstInSight = 1
  expect(screen.placeInList().firstInSight).toBe(1)
  expect(await searchFor('deportes', 'Deportes 1', 'Deportes 2')).toBe(0)
  expect(await searchFor('cine', 'Cine 1', 'Cine 2')).toBe(0)
})

test('keeps the search next to a tablet’s list when an import ends', async () => {
  const { screen, imports, shows } = await openScreen()
  await vi.waitFor(() => expect(screen.items).toHaveLength(6))
  screen.runLibrarySearch('cine')
  await shows('Cine 1', 'Cine 2')
  runInAction(() => imports.catalogRevision++)
  expect([screen.libraryQuery, screen.tab]).toEqual(['cine', 'all'])
})

test('stays in a group that was chosen before the last tab is restored', async () => {
  const { screen } = await openScreen({ stored: { live_tv_last_nav: 'favorites' } })
  screen.selectGroup('FR Info')
  await new Promise(resolve => setTimeout(resolve, 50))
  expect([screen.group, screen.tab]).toEqual(['FR Info', undefined])
})

test('returns to all groups after an import, and if the current group is filtered out', async () => {
  const { screen, imports, preferences, shows } = await openScreen()
  await shows(...channels.map(({ name }) => name))
  screen.selectGroup('ES| Deportes')
  await shows('Deportes 1', 'Deportes 2')
  runInAction(() => imports.catalogRevision++)
  expect([screen.tab, preferences.get('live_tv_last_nav')]).toEqual(['all', 'all'])

  screen.selectGroup('ES| Deportes')
  screen.openFavorites()
  await screen.groups.filter.editGroupFilters()
  expect([screen.group, screen.tab]).toEqual(['ES| Deportes', 'favorites'])
  await screen.groups.filter.clearGroupFilters()
  screen.selectGroup('ES| Deportes')
  await screen.groups.filter.editGroupFilters()
  expect(screen.tab).toBe('all')
  expect(screen.groups.names).toEqual(['FR Info'])
})

test.each([
  ['live', 'recents'],
  ['movies', 'all'],
] as const)('another list: %s go to %s, and searches are cleared', async (kind, tab) => {
  const { screen, catalog, addProvider } = await openScreen({ kind, watched: ['Cine 1'] })
  screen.selectGroup('FR Info')
  screen.toggleRecents()
  screen.searchFor('cine')
  screen.groups.setSearch('ES')
  const other = await addProvider('Otra')
  await catalog.activateProvider(other.id)
  expect([screen.group, screen.tab]).toEqual([allGroups, tab])
  expect([screen.search, screen.isSearchOpen, screen.groups.search]).toEqual(['', false, ''])
})

test.each([
  ['live', ['Deportes 1', 'Deportes 2'], ['Deportes 1', 'Deportes 2']],
  ['movies', ['Deportes 1'], ['Deportes 2']],
] as const)('a search of %s finds %j in the favourites and %j in the recently watched', async (...row) => {
  const [kind, fromFavorites, fromRecents] = row
  const { screen, catalog, shows, itemNamed } = await openScreen({ kind, watched: ['Cine 1', 'Deportes 2'] })
  await catalog.favorites.toggleFavorite(itemNamed('Deportes 1'))
  screen.openFavorites()
  await shows('Deportes 1')
  screen.searchFor(' dep')
  await shows(...fromFavorites)
  screen.toggleRecents()
  if (kind === 'live') screen.searchFor(' dep')
  await shows(...fromRecents)
  screen.closeSearch()
  await vi.waitFor(() => expect(screen.items).toHaveLength(2))
})

test('the search next to the list covers everything, whichever tab is open, until a tab is chosen', async () => {
  const { screen, catalog, shows, itemNamed } = await openScreen({ kind: 'movies', watched: ['Cine 1'] })
  await catalog.favorites.toggleFavorite(itemNamed('Deportes 1'))
  screen.selectGroup('FR Info')
  screen.searchFor('info')
  screen.runLibrarySearch('deportes')
  await shows('Deportes 1', 'Deportes 2')
  expect([screen.tab, screen.isSearchOpen, screen.search]).toEqual(['all', false, ''])
  screen.setLibrarySearchScope('favorites')
  await shows('Deportes 1')
  screen.runLibrarySearch(' ')
  await shows('nfo 1', 'nfo 2')
  screen.runLibrarySearch('deportes')
  screen.toggleRecents()
  await shows('Cine 1')
  expect(screen.libraryQuery).toBe('')
})

test('ends the search next to a tablet’s list when the tab that was open before is selected', async () => {
  const { screen, catalog, shows, itemNamed } = await openScreen({ watched: ['Cine 1'] })
  await catalog.favorites.toggleFavorite(itemNamed('nfo 1'))
  for (const [open, name] of [
    [screen.toggleRecents, 'Cine 1'],
    [screen.openFavorites, 'nfo 1'],
  ] as const) {
    open()
    await shows(name)
    screen.runLibrarySearch('deportes')
    await shows('Deportes 1', 'Deportes 2')
    open()
    await shows(name)
  }
})

test.each(['all', 'favorites'] as const)(
  'shows the favourite films again after a search next to the list in %s',
  async scope => {
    const { screen, catalog, shows, itemNamed } = await openScreen({ kind: 'movies' })
    await catalog.favorites.toggleFavorite(itemNamed('nfo 1'))
    screen.openFavorites()
    await shows('nfo 1')
    screen.setLibrarySearchScope(scope)
    screen.runLibrarySearch('deportes')
    await shows(...(scope === 'all' ? ['Deportes 1', 'Deportes 2'] : []))
    screen.openFavorites()
    await shows('nfo 1')
    expect(screen.tab).toBe('favorites')
    screen.openFavorites()
    expect(screen.tab).toBe('all')
  },
)

test('says how many titles the search next to the list has found, or that there are more', async () => {
  const { screen, catalog, store, provider } = await openScreen({ kind: 'movies' })
  await store(provider.id, 'movie', numbered('Norte', 130))
  await catalog.itemsChanged()
  expect(countText(screen, 130)).toBe('130 películas')
  screen.runLibrarySearch('norte')
  await vi.waitFor(() => expect(screen.section.shownFilter.search).toBe('norte'))
  expect(countText(screen, 130)).toBe('Las primeras 60 películas')
  while (screen.section.hasMore) await screen.section.loadMore()
  expect(countText(screen, 130)).toBe('130 películas')
})

test('searches for a phrase once it is complete, and shows the results until another scope is chosen', async () => {
  const { screen, shows, itemNamed, searchCatalogWithAi } = await openScreen({ kind: 'movies' })
  searchCatalogWithAi.mockResolvedValue({ live: [], series: [], movies: [itemNamed('nfo 1')] })
  await vi.waitFor(() => expect(screen.items).toHaveLength(6))
  screen.searchByPhrase()
  screen.runLibrarySearch('algo de risa')
  expect([screen.items.length, searchCatalogWithAi.mock.calls.length]).toEqual([6, 0])
  screen.searchByPhrase()
  await shows('nfo 1')
  expect([screen.tab, screen.phrases.isOn]).toEqual(['all', true])
  screen.runLibrarySearch('')
  await vi.waitFor(() => expect(screen.items).toHaveLength(6))

  screen.runLibrarySearch('deportes')
  screen.searchByPhrase()
  await shows('nfo 1')
  screen.setLibrarySearchScope('all')
  await shows('Deportes 1', 'Deportes 2')
})

test('scrolling the recently watched or the results for a phrase loads nothing else', async () => {
  const { screen, catalog, store, provider, itemNamed, searchCatalogWithAi } = await openScreen({
    kind: 'movies',
    watched: ['Cine 1'],
  })
  searchCatalogWithAi.mockResolvedValue({ live: [], series: [], movies: [itemNamed('nfo 1')] })
  await store(provider.id, 'movie', numbered('Norte', 200))
  await catalog.itemsChanged()
  const countAfterScrolling = async () => {
    screen.loadMore()
    await vi.waitFor(() => expect(screen.section.isLoading).toBe(false))
    return screen.section.items.length
  }
  await vi.waitFor(() => expect(screen.section.items).toHaveLength(60))
  expect(await countAfterScrolling()).toBe(120)
  screen.toggleRecents()
  expect(await countAfterScrolling()).toBe(120)
  screen.searchByPhrase()
  screen.runLibrarySearch('algo de risa')
  screen.searchByPhrase()
  await vi.waitFor(() => expect(screen.items[0]?.name).toBe('nfo 1'))
  expect(await countAfterScrolling()).toBe(120)
})

test('brings back a channel removed from the recently watched when it is watched again', async () => {
  const { screen, shows, itemNamed, watch, preferences, catalog, storeOptions } = await openScreen({
    stored: { live_hidden_recent_items_v1: '{"1":"0"," ":5,"2":-1,"x":"soon"}' },
    watched: ['Cine 1', 'Cine 2'],
  })
  const clock = storeOptions.clock as ManualClock
  screen.toggleRecents()
  await shows('Cine 2', 'Cine 1')
  await screen.recents.hide(itemNamed('Cine 2'), clock.now())
  await shows('Cine 1')
  expect(preferences.get('live_hidden_recent_items_v1')).toContain(itemNamed('Cine 2').url)
  clock.advance(1000)
  await watch('Cine 2')
  await shows('Cine 2', 'Cine 1')
  expect(catalog.recents.live).toHaveLength(2)
})

test('removes finished films from the recently watched, but not finished channels', async () => {
  for (const [kind, names] of [
    ['movies', ['Cine 1']],
    ['live', ['Cine 2', 'Cine 1']],
  ] as const) {
    const { screen, shows, watch } = await openScreen({ kind, watched: ['Cine 1'] })
    await watch('Cine 2', { isFinished: true })
    screen.toggleRecents()
    await shows(...names)
  }
})

test('reorders favourite groups without moving those hidden by a filter', async () => {
  const { screen, catalog } = await openScreen({
    favoriteGroups: ['ES| Cine', 'FR Info', 'IT Film', 'UK News'],
  })
  await screen.groups.filter.editGroupFilters()
  expect(screen.groups.favorites).toEqual(['FR Info', 'IT Film', 'UK News'])
  await screen.groups.reorderFavorites(['UK News', 'FR Info', 'IT Film'])
  expect(catalog.favorites.groupsOf('live')).toEqual(['ES| Cine', 'UK News', 'FR Info', 'IT Film'])

  screen.selectGroup('UK News')
  await screen.removeFavoriteGroup('UK News')
  expect(screen.group).toBe('FR Info')
  await screen.removeFavoriteGroup('IT Film')
  await screen.removeFavoriteGroup('FR Info')
  expect(screen.group).toBe(allGroups)
})

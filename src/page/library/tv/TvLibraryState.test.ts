import { expect, onTestFinished, test, vi } from 'vitest'
import { newStreamItem, streamTypeOf } from '../../../core/catalog'
import { ManualClock } from '../../../core/clock'
import { userPreferencesKey } from '../../../core/userPreferences'
import { allGroups } from '../../data/CatalogSection'
import { openCatalog } from '../../data/catalog.fixture'
import { noteKey } from '../../ui/motion/heldKey'
import { CatalogScreenState } from '../phone/CatalogScreenState'
import { groupChannelVariants } from './groupChannelVariants'
import { TvLibraryState } from './TvLibraryState'
import {
  gridColumnCount,
  tvCatalogGridWidth,
  tvCatalogGroupSidebarWidth,
  tvCatalogSidePanelWidth,
  tvLiveGridColumns,
} from './tvLibraryLayout'

const channels = ['ES| Cine', 'ES| Deportes', 'FR Info'].flatMap(categoryName =>
  [1, 2].map(number => ({ name: `${categoryName.split(' ')[1]} ${number}`, categoryName })),
)

async function openScreen({
  lastGroup = '',
  favoriteGroups = [] as string[],
  watched = [] as string[],
} = {}) {
  const stored = { [userPreferencesKey]: JSON.stringify({ lastTvLiveGroup: lastGroup }) }
  const opened = await openCatalog({ stored })
  const { catalog, provider, data } = opened
  await opened.store(provider.id, 'live', channels)
  await catalog.listsChanged()
  await catalog.favorites.setFavoriteGroups('live', favoriteGroups)
  const items = await data.findStreamsPage({
    providerId: provider.id,
    type: streamTypeOf('live'),
    limit: 100,
  })
  const itemNamed = (name: string) => items.find(item => item.name === name)!
  for (const name of watched) {
    const record = { streamId: itemNamed(name).url, providerId: provider.id, type: 'live', name } as const
    await data.saveWatchProgress({ ...record, position: 0, duration: 0 })
  }
  const clock = new ManualClock()
  const dialogs = {
    showGroupFilterManagerDialog: async () => ({ include: [], exclude: ['ES'] }),
    showGroupFilterFromGroupDialog: async () => undefined,
  }
  const screen = new TvLibraryState('live', { catalog, data, clock }, dialogs)
  onTestFinished(screen.follow())
  const shows = (...names: string[]) =>
    vi.waitFor(() => expect(screen.items.map(({ name }) => name)).toEqual(names))
  return { ...opened, screen, shows, itemNamed, clock }
}

test.each([
  ['all groups on the first visit', {}, 'allGroups', allGroups],
  ['the last group', { lastGroup: 'FR Info' }, 'allGroups', 'FR Info'],
  [
    'the last group, among the favourites if it is one',
    { lastGroup: 'FR Info', favoriteGroups: ['FR Info'] },
    'favoriteGroups',
    'FR Info',
  ],
  [
    'a favourite if the last group no longer exists',
    { lastGroup: 'Gone', favoriteGroups: ['FR Info'] },
    'favoriteGroups',
    'FR Info',
  ],
  ['all groups if the last one no longer exists', { lastGroup: 'Gone' }, 'allGroups', allGroups],
] as const)('the screen begins with %s', async (_, options, panel, group) => {
  const { screen } = await openScreen(options as Parameters<typeof openScreen>[0])
  await vi.waitFor(() => expect([screen.isSettled, screen.panel, screen.group]).toEqual([true, panel, group]))
})

test('can return to all channels from a group or the favourites', async () => {
  const { screen, shows, catalog, itemNamed } = await openScreen()
  await catalog.favorites.toggleFavorite(itemNamed('Cine 1'))
  screen.selectGroup('FR Info')
  await shows('Info 1', 'Info 2')
  screen.selectBrowsePanel('favorites')
  await shows('Cine 1')
  screen.showEverything()
  await vi.waitFor(() => expect(screen.items).toHaveLength(6))
  // The next start still opens the group.
  expect(catalog.preferences.lastTvLiveGroup).toBe('FR Info')
})

test('a search from the recently watched covers everything, and clearing it returns there', async () => {
  const { screen, shows } = await openScreen({ watched: ['Cine 1'] })
  screen.selectBrowsePanel('recents')
  await shows('Cine 1')
  screen.applySearch(' info')
  await shows('Info 1', 'Info 2')
  expect(screen.isSettled).toBe(true)
  screen.applySearch('')
  await shows('Cine 1')
  // Choosing the current mode again also ends the search; just moving past it doesn't.
  screen.applySearch('info')
  screen.passBrowsePanel('recents')
  await shows('Info 1', 'Info 2')
  screen.selectBrowsePanel('recents')
  await shows('Cine 1')
})

test('moving past the modes to the search changes nothing, unless the viewer entered one', async () => {
  const { screen, shows, catalog, itemNamed } = await openScreen()
  await catalog.favorites.toggleFavorite(itemNamed('Cine 1'))
  screen.selectGroup('FR Info')
  for (const panel of ['favoriteGroups', 'favorites', 'recents'] as const) screen.passBrowsePanel(panel)
  screen.endPass()
  await shows('Info 1', 'Info 2')
  screen.passBrowsePanel('favorites')
  screen.stay()
  screen.passBrowsePanel('recents')
  screen.endPass()
  await shows('Cine 1')
})

test('leaves a group that a filter hides, and adapts the groups to mode and search', async () => {
  const { screen, catalog } = await openScreen({ favoriteGroups: ['FR Info', 'ES| Cine'] })
  await vi.waitFor(() => expect(screen.groupNames).toEqual(['ES| Cine', 'FR Info']))
  screen.selectGroup('ES| Cine')
  await screen.groups.filter.editGroupFilters()
  expect([screen.group, screen.groupNames]).toEqual(['FR Info', ['FR Info']])
  await catalog.favorites.toggleFavoriteGroup('live', 'FR Info')
  expect([screen.group, screen.groupNames]).toEqual([allGroups, []])
  screen.selectBrowsePanel('allGroups')
  screen.groups.setSearch('inf')
  expect(screen.groupNames).toEqual(['FR Info'])
})

test('the panel follows single steps immediately, but a run through the grid only when it ends', async () => {
  const { screen, clock, shows } = await openScreen()
  await vi.waitFor(() => expect(screen.items).toHaveLength(6))
  const selected = () => screen.selected?.name
  screen.focusCell(1)
  expect(selected()).toBe('Cine 2')
  for (const index of [2, 3, 4]) {
    clock.advance(33)
    screen.focusCell(index)
  }
  expect(selected()).toBe('Cine 2')
  clock.advance(200)
  expect(selected()).toBe('Info 1')
  // A held key may repeat slowly.
  const key = (type: string, repeat: boolean) => noteKey({ type, repeat } as KeyboardEvent)
  for (const index of [3, 2, 1]) {
    key('keydown', true)
    clock.advance(400)
    screen.focusCell(index)
  }
  clock.advance(1000)
  expect(selected()).toBe('Info 1')
  key('keyup', false)
  clock.advance(200)
  expect(selected()).toBe('Cine 2')
  screen.open()
  expect(screen.isOpened).toBe(true)
  screen.selectGroup('FR Info')
  await shows('Info 1', 'Info 2')
  expect([screen.index, screen.isOpened]).toEqual([0, false])
})

test('leaving the grid during a run selects its last cell, and the next group starts at the top', async () => {
  const { screen, clock, shows } = await openScreen()
  await vi.waitFor(() => expect(screen.items).toHaveLength(6))
  for (const index of [1, 2, 3]) {
    clock.advance(33)
    screen.focusCell(index)
  }
  screen.endRun()
  expect(screen.selected?.name).toBe('Deportes 2')
  screen.selectGroup('FR Info')
  await shows('Info 1', 'Info 2')
  clock.advance(200)
  expect(screen.selected?.name).toBe('Info 1')
})

test('combines the qualities of a channel in one cell, where the first was found and with the best first', () => {
  const item = (name: string, qualityTag: string | null = null) =>
    newStreamItem({ name, url: name, categoryName: '', type: 'live', qualityTag })
  const found = [
    item('Zulu'),
    item('BBC One HD', 'HD'),
    item('BBC One'),
    item('Alfa'),
    item('BBC One FHD', 'FHD'),
  ]
  const { items, versions } = groupChannelVariants(found)
  expect(items.map(({ name }) => name)).toEqual(['Zulu', 'BBC One FHD', 'Alfa'])
  expect(versions.get(items[1]!)?.map(({ name }) => name)).toEqual(['BBC One FHD', 'BBC One HD', 'BBC One'])
  expect(versions.has(items[0]!)).toBe(false)
  expect(groupChannelVariants(found, 'bbc one hd').items[1]!.name).toBe('BBC One HD')
})

test('recognises versions of a film by name and year, whatever a provider adds to them', () => {
  const names = [
    '4K - La luz de Ártica (2024) 4K HDR',
    'LAT - La luz de Ártica (2024) Latino HD',
    'ES - La luz de Ártica (2024)',
    'Dune (1984)',
    'Dune (2021) FHD',
  ]
  const films = names.map(name => newStreamItem({ name, url: name, categoryName: '', type: 'movie' }))
  const { items, versions } = groupChannelVariants(films)
  expect(items.map(({ name }) => name)).toEqual([names[0], 'Dune (1984)', 'Dune (2021) FHD'])
  expect(versions.get(items[0]!)).toHaveLength(3)
})

test('separates series by country, year and season, but combines languages', () => {
  const names = [
    'EN: The Office (US)',
    'ES - The Office (US) 4K',
    'EN: The Office (UK)',
    'The Office (2024)',
    'The Office S02',
    'The Office S02 E01',
    'UK: The Office (US) HD',
  ]
  const series = names.map(name => newStreamItem({ name, url: name, categoryName: '', type: 'series' }))
  const { items, versions } = groupChannelVariants(series)
  expect(items.map(({ name }) => name)).toEqual([names[0], ...names.slice(2, 6)])
  expect(versions.get(items[0]!)).toHaveLength(3)
})

test.each([
  [1920, 10, 4, 6],
  [1600, 10, 4, 5],
  [1280, 7, 4, 4],
  [960, 5, 4, 4],
])(
  'a page of %d px has %d columns of channels, %d of posters next to groups and %d without',
  (width, ...columns) => {
    const grid = (fraction?: number) =>
      tvCatalogGridWidth(width, tvCatalogGroupSidebarWidth(width), tvCatalogSidePanelWidth(width, fraction))
    expect([
      tvLiveGridColumns(grid(0.27)),
      gridColumnCount(true, grid()),
      gridColumnCount(false, grid()),
    ]).toEqual(columns)
  },
)

test('a search ends when another list is chosen', async () => {
  const { screen, catalog, addProvider, store, shows } = await openScreen()
  const other = await addProvider('Otra')
  await store(other.id, 'live', [{ name: 'Lejos' }])
  screen.applySearch('cine')
  await shows('Cine 1', 'Cine 2')
  await catalog.activateProvider(other.id)
  await shows('Lejos')
})

test('keeps the viewer’s place when the window shrinks to tablet size and grows again', async () => {
  const { screen, catalog, data, imports, preferences, shows } = await openScreen({
    favoriteGroups: ['ES| Cine'],
  })
  screen.openGroup('FR Info')
  await shows('Info 1', 'Info 2')
  // Scrolled with a mouse, which selects nothing.
  screen.beginGrid().firstInSight = 1
  screen.leave()
  const search = { searchCatalogWithAi: vi.fn() }
  const tablet = new CatalogScreenState('live', { catalog, data, imports, preferences, search })
  onTestFinished(tablet.follow())
  expect([tablet.view, tablet.group, tablet.isRestored]).toEqual(['groups', 'FR Info', true])
  expect(tablet.placeInList().firstInSight).toBe(1)

  tablet.leave()
  const grown = new TvLibraryState('live', { catalog, data })
  const stop = grown.follow()
  expect(grown.selected?.name).toBe('Info 2')
  stop()

  tablet.selectGroup('ES| Deportes')
  await vi.waitFor(() => expect(tablet.items[1]?.name).toBe('Deportes 2'))
  tablet.placeInList().firstInSight = 1
  tablet.leave()
  const refreshed = new TvLibraryState('live', { catalog, data })
  onTestFinished(refreshed.follow())
  await catalog.itemsChanged()
  await vi.waitFor(() => expect(refreshed.isSettled).toBe(true))
  expect(refreshed.selected?.name).toBe('Deportes 2')

  tablet.openFavorites()
  tablet.searchFor('cine')
  tablet.leave()
  const tv = new TvLibraryState('live', { catalog, data })
  onTestFinished(tv.follow())
  expect([tv.panel, tv.search]).toEqual(['favorites', 'cine'])
})

test('keeps the viewer’s place among the favourites, and says so if there are none', async () => {
  const { catalog, data, imports, preferences, itemNamed } = await openScreen()
  const search = { searchCatalogWithAi: vi.fn() }
  const tablet = new CatalogScreenState('live', { catalog, data, imports, preferences, search })
  onTestFinished(tablet.follow())
  tablet.selectGroup('FR Info')
  tablet.openFavorites()
  const maximised = async (count: number) => {
    await vi.waitFor(() => expect([tablet.section.isLoaded, tablet.items.length]).toEqual([true, count]))
    tablet.placeInList().firstInSight = 1
    tablet.leave()
    const tv = new TvLibraryState('live', { catalog, data })
    onTestFinished(tv.follow())
    return [tv.panel, tv.isSettled, tv.selected?.name]
  }
  expect(await maximised(0)).toEqual(['favorites', true, undefined])
  for (const name of ['Cine 1', 'Info 2']) await catalog.favorites.toggleFavorite(itemNamed(name))
  expect(await maximised(2)).toEqual(['favorites', true, 'Info 2'])
})

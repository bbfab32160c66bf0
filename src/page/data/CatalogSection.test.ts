/*
 * Runs a catalog section against the fixture's data layer and plays the part of a screen. A test
 * changes an observable filter, the section notices through `follow` and reads pages, and the test
 * waits until `items` or the loading state settles. Spies on the data layer count, delay or
 * falsify reads where the number or order of requests matters. They are installed after the first
 * load in most cases, so that it doesn't count.
 */
import { autorun, observable, runInAction } from 'mobx'
import { expect, onTestFinished, test, vi } from 'vitest'
import { allGroups, type SectionFilter } from './CatalogSection'
import { numbered, openCatalog } from './catalog.fixture'

const names = (items: readonly { name: string }[]) => items.map(({ name }) => name)
/**
 * Without arguments, this is the filter that shows the whole section.
 */
const filter = (wanted: Partial<SectionFilter> = {}): SectionFilter => ({
  group: allGroups,
  search: '',
  favoritesOnly: false,
  ...wanted,
})

/**
 * Opens a catalog whose live section has loaded its first page for a following screen. The default
 * of 130 channels makes two full pages of 60 and a last one of 10.
 */
async function openLive(channels = numbered('Canal', 130)) {
  const opened = await openCatalog()
  await opened.store(opened.provider.id, 'live', channels)
  await opened.catalog.listsChanged()
  const { live } = opened.catalog.sections
  /** Changes the filter of the screen. */
  const want = (wanted: Partial<SectionFilter> = {}) => runInAction(() => screen.set(filter(wanted)))
  // `want` above refers to this box but runs only after it exists.
  const screen = observable.box(filter())
  const leave = live.follow(() => screen.get())
  await vi.waitFor(() => expect(live.isLoaded).toBe(true))
  return { ...opened, live, want, leave }
}

test('loads a section page by page to its end', async () => {
  const { live, data } = await openLive()
  expect(names(live.items)).toEqual(names(numbered('Canal', 60)))
  // The first call switches the phase to `nextPage` at once, so the second only waits for the same
  // page. That gives 60 + 60 = 120 items, not 180.
  await Promise.all([live.loadMore(), live.loadMore()])
  expect(live.items).toHaveLength(120)
  // The last page has 10 items, fewer than the 60 requested, which is how the section recognises
  // the end.
  await live.loadMore()
  expect(names(live.items)).toEqual(names(numbered('Canal', 130)))
  expect(live.hasMore).toBe(false)
  const read = vi.spyOn(data, 'findStreamsPage')
  await live.loadMore()
  expect(read).not.toHaveBeenCalled()
})

test('shows the result of the last filter, whichever response arrives first', async () => {
  const { live, data, want } = await openLive([
    ...numbered('Gol', 2, { categoryName: 'Deportes' }),
    ...numbered('Niños', 2, { categoryName: 'Infantil' }),
  ])
  // Bound before the spy replaces the method, so that the delayed answer can still come from the
  // real one.
  const read = data.findStreamsPage.bind(data)
  let answerFirst = () => {}
  // Holds back only the first read, the one for Deportes, until `answerFirst` is called.
  const asked = vi.spyOn(data, 'findStreamsPage').mockImplementationOnce(async page => {
    await new Promise<void>(resolve => {
      answerFirst = resolve
    })
    return read(page)
  })
  want({ group: 'Deportes' })
  // The section trims the group name, and the difference in case must not matter either.
  want({ group: ' infantil ' })
  await vi.waitFor(() => expect(live.isLoaded).toBe(true))
  // Records `items` now and on each later change, so even a brief appearance of the Deportes
  // channels would add an entry.
  const shown: string[][] = []
  onTestFinished(autorun(() => shown.push(names(live.items))))
  answerFirst()
  expect(await asked.mock.results[0]!.value).toHaveLength(2)
  // The late answer has arrived, but the section handles it in later microtasks. Without this
  // pause, the check could run too early.
  await new Promise(setImmediate)
  expect(shown).toEqual([['Niños 1', 'Niños 2']])
})

test('keeps a screen up to date when the list changes and after an import', async () => {
  const { live, catalog, store, provider, addProvider, want, leave } = await openLive()
  want({ group: 'Cine' })
  await vi.waitFor(() => expect(live.isLoaded).toBe(true))
  expect(live.items).toEqual([])

  await store(provider.id, 'live', numbered('Nuevo', 200, { categoryName: 'Cine' }))
  // The wish stays the same. New items give the list a new edition, which makes the loaded result
  // outdated and starts the reload.
  await catalog.itemsChanged()
  await vi.waitFor(() => expect(live.items).toHaveLength(60))

  await live.loadMore()
  await catalog.itemsChanged()
  // A reload keeps the old items until the answer arrives, and asks for as many as were loaded:
  // max(120, 60) = 120. The length is therefore 120 before and after.
  expect(live.items).toHaveLength(120)
  await vi.waitFor(() => expect(live.isLoaded).toBe(true))
  expect(live.items).toHaveLength(120)

  const other = await addProvider('Otra')
  await store(other.id, 'live', numbered('Otro', 1, { categoryName: 'Cine' }))
  await catalog.activateProvider(other.id)
  await vi.waitFor(() => expect(names(live.items)).toEqual(['Otro 1']))

  // Once the screen has left, its wish is gone, so the filter set next has no effect.
  leave()
  want()
  expect(live.filter.group).toBe('Cine')
})

test('loads nothing for a screen without a filter', async () => {
  // Doesn't use `openLive`, which would already follow with a filter and load a page.
  const { catalog, data, store, provider } = await openCatalog()
  await store(provider.id, 'live', numbered('Canal', 2))
  const read = vi.spyOn(data, 'findStreamsPage')
  const screen = observable.box<SectionFilter | undefined>(undefined)
  const { live } = catalog.sections
  live.follow(() => screen.get())
  await catalog.listsChanged()
  await catalog.itemsChanged()
  expect(read).not.toHaveBeenCalled()
  runInAction(() => screen.set(filter()))
  await vi.waitFor(() => expect(live.items).toHaveLength(2))
})

test('two screens of the same section don’t fight over it', async () => {
  // `openLive` already follows with its own wish, so the section has three wishes below and the
  // last one counts.
  const { live } = await openLive(numbered('Gol', 2, { categoryName: 'Deportes' }))
  const stopFirst = live.follow(() => filter())
  const stopSecond = live.follow(() => filter({ group: 'Deportes' }))
  expect(live.filter.group).toBe('Deportes')
  // Removing the last wish brings back the one before it. The filter changes synchronously, so
  // there is nothing to wait for; only the items arrive later.
  stopSecond()
  expect(live.filter.group).toBe(allGroups)
  stopFirst()
})

test('updates a list of favourites as the user marks items', async () => {
  const { live, catalog, want } = await openLive()
  const { favorites } = catalog
  await favorites.toggleFavorite(live.items[7]!)
  await favorites.toggleFavorite(live.items[3]!)
  want({ favoritesOnly: true })
  await vi.waitFor(() => expect(names(live.items)).toEqual(['Canal 4', 'Canal 8']))
  // The list now holds only favourites, so index 0 is Canal 4 and this call removes its mark.
  await favorites.toggleFavorite(live.items[0]!)
  await vi.waitFor(() => expect(names(live.items)).toEqual(['Canal 8']))
})

test('doesn’t keep retrying after a failure or without a list', async () => {
  const { live, catalog, data, provider, want } = await openLive()
  const read = vi.spyOn(data, 'findStreamsPage').mockRejectedValueOnce(new Error('disk'))
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  want({ group: 'Cine' })
  await vi.waitFor(() => expect(live.hasFailed).toBe(true))
  // A new object with equal fields counts as the same filter, so the failed read isn't repeated.
  // `loadMore` does nothing after a failure either, which leaves the count at 1.
  want({ group: 'Cine' })
  await live.loadMore()
  expect(read).toHaveBeenCalledTimes(1)
  expect(live.items).toEqual([])
  live.retry()
  await vi.waitFor(() => expect(live.isLoaded).toBe(true))
  expect(read).toHaveBeenCalledTimes(2)

  await catalog.deleteProviderAndSync(provider)
  read.mockClear()
  // With no active provider, the section treats each filter as answered, so even a new group
  // causes no read.
  want({ group: 'Deportes' })
  await new Promise(setImmediate)
  expect(read).not.toHaveBeenCalled()
  expect(live).toMatchObject({ isLoading: false, isLoaded: false, items: [] })
})

test('searches all groups, or only the favourites', async () => {
  const { live, catalog, want } = await openLive([
    { name: 'La 1 HD', categoryName: 'Deportes' },
    { name: 'La 2', categoryName: 'Infantil' },
    { name: 'Clan', categoryName: 'Infantil' },
  ])
  // A search covers all groups, so La 1 HD is found although it belongs to Deportes. Clan contains
  // “la” only inside the word and isn't expected.
  want({ group: 'Infantil', search: ' la ' })
  await vi.waitFor(() => expect(live.isLoaded).toBe(true))
  // Sorted, because the ranking of the results isn't the subject here.
  expect(names(live.items).sort()).toEqual(['La 1 HD', 'La 2'])
  await catalog.favorites.toggleFavorite(live.items.find(({ name }) => name === 'La 2')!)
  want({ search: 'la', favoritesOnly: true })
  await vi.waitFor(() => expect(names(live.items)).toEqual(['La 2']))
})

test('loads search results page by page, and finds nothing if there are no favourites', async () => {
  const { live, want } = await openLive()
  want({ search: 'canal' })
  await vi.waitFor(() => expect(live.isLoaded).toBe(true))
  const counts = [live.items.length]
  while (live.hasMore) {
    await live.loadMore()
    counts.push(live.items.length)
  }
  // Each step repeats the search with a higher limit: 60, 120, then 180. The last finds only 130,
  // fewer than its limit, so `hasMore` turns false.
  expect(counts).toEqual([60, 120, 130])
  expect(new Set(names(live.items)).size).toBe(130)
  // The search gets an empty list of permitted keys, which must mean “no items” and not “no
  // restriction”.
  want({ search: 'canal', favoritesOnly: true })
  await vi.waitFor(() => expect(live.items).toEqual([]))
})

test('keeps the search results in place while loading more', async () => {
  const { live, data, want } = await openLive()
  const search = data.searchItems.bind(data)
  // Reverses the order as soon as the limit exceeds one page, as if the higher limit had changed
  // the ranking.
  vi.spyOn(data, 'searchItems').mockImplementation(async query => {
    const found = await search(query)
    return query.limit > 60 ? { ...found, live: found.live.toReversed() } : found
  })
  want({ search: 'canal' })
  await vi.waitFor(() => expect(live.isLoaded).toBe(true))
  const before = names(live.items)
  await live.loadMore()
  expect(names(live.items).slice(0, 60)).toEqual(before)
  expect(new Set(names(live.items)).size).toBe(120)
})

test('loads everything down to where the user left off', async () => {
  const { live, want } = await openLive()
  // Switches to another filter first: `reach` isn't compared, so asking for it with the unchanged
  // filter would load nothing.
  want({ favoritesOnly: true })
  await vi.waitFor(() => expect(live.items).toEqual([]))
  want({ reach: 100 })
  await vi.waitFor(() => expect(live.items).toHaveLength(100))
})

test('runs only the last search if the user types faster than a large list can be searched', async () => {
  const { live, data, want } = await openLive()
  const search = vi.spyOn(data, 'searchItems')
  // Each search waits for the previous one to finish and then runs only if it is still the current
  // load. The four wishes come in one go, so the first three are skipped.
  for (const search of ['c', 'ca', 'can', 'canal 13']) want({ search })
  await vi.waitFor(() => expect(names(live.items)).toEqual(['Canal 13']))
  expect(search.mock.calls.map(([request]) => request.phrase)).toEqual(['canal 13'])
})

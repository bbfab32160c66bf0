/*
 * Tests the catalog as a whole: how lists are activated, deleted and migrated, and how the
 * overview, the sections and the items kept by screens follow those changes. A test stores items
 * through the fixture and then reports them with `listsChanged` or `itemsChanged`, since storing
 * alone doesn't notify the catalog. Sections load only while something follows them, so tests that
 * look at section items call `follow` first. Results that arrive after the reporting call are
 * awaited with `vi.waitFor`.
 */
import { observable, runInAction } from 'mobx'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { StreamItem } from '../../core/catalog'
import { allGroups } from './CatalogSection'
import { numbered, openCatalog } from './catalog.fixture'

const everything = { group: allGroups, search: '', favoritesOnly: false }
const names = (items: readonly { name: string }[]) => items.map(({ name }) => name)

test('the first sync activates a list and reads its whole overview', async () => {
  const { catalog, store, data, provider } = await openCatalog()
  await store(provider.id, 'live', numbered('Canal', 70, { categoryName: 'ES| Noticias' }))
  await store(provider.id, 'movie', numbered('Film', 3, { categoryName: 'Cine' }))
  await data.updateProvider(provider.id, { lastSyncStatus: 'ok', channelCount: 73 })
  await data.setActiveProvider(0)

  expect(catalog).toMatchObject({ isSyncing: true, activeProviderId: undefined })
  // Not awaited, because `initialSyncDone` has to signal the end by itself.
  void catalog.listsChanged()
  await catalog.initialSyncDone
  expect(catalog).toMatchObject({ isSyncing: false, activeProviderId: provider.id })
  // The overview may arrive after the sync has ended, so this waits for it separately.
  await vi.waitFor(() => expect(catalog.overview.hasItems).toBe(true))
  expect(catalog.groupNamesForContentKind('live')).toEqual(['ES| Noticias'])
  // The count comes from its own query, while the sample ends at 50 items. With 70 channels the
  // two must differ.
  expect(catalog.overview.of('live')).toMatchObject({ count: 70, sample: { length: 50 } })
  expect(names(catalog.overview.of('movies').sample)).toEqual(['Film 1', 'Film 2', 'Film 3'])
})

test('updates the overview when the films of a list arrive after its channels', async () => {
  const { catalog, store, provider } = await openCatalog()
  const { overview } = catalog
  await store(provider.id, 'live', numbered('Canal', 7))
  await catalog.listsChanged()
  await vi.waitFor(() => expect(overview.isUpToDate).toBe(true))

  await store(provider.id, 'movie', numbered('Film', 3))
  const changed = catalog.itemsChanged()
  // Checked before awaiting: the edition changes at once, so the old overview is outdated even
  // before the new one is read.
  expect(overview.isUpToDate).toBe(false)
  await changed
  await vi.waitFor(() => expect(overview.isUpToDate).toBe(true))
  expect(overview.of('movies').count).toBe(3)
})

test('shows the next list after deleting the active one, even if the first attempt failed', async () => {
  const { catalog, data, store, provider, addProvider } = await openCatalog()
  const other = await addProvider('Otra')
  await store(other.id, 'live', numbered('Otro', 1))
  await store(provider.id, 'live', numbered('Canal', 1))
  await catalog.listsChanged()
  catalog.sections.live.follow(() => everything)

  // Only the first deletion fails. The error must reach the caller and both lists must remain, so
  // that the user can try again.
  vi.spyOn(data, 'deleteProviderWithStreams').mockRejectedValueOnce(new Error('BD al límite'))
  await expect(catalog.deleteProviderAndSync(provider)).rejects.toThrow('BD al límite')
  expect(catalog.providers).toHaveLength(2)

  // This time the real deletion runs, and the remaining list has to become active without further
  // action.
  await catalog.deleteProviderAndSync(provider)
  expect(catalog.activeProviderId).toBe(other.id)
  await vi.waitFor(() => expect(names(catalog.sections.live.items)).toEqual(['Otro 1']))
})

test('deletes everything about a user who leaves for good', async () => {
  const { catalog, data, store, provider, addProvider, restart } = await openCatalog()
  await addProvider('Otra')
  await store(provider.id, 'movie', numbered('Film', 1))
  await catalog.listsChanged()
  const film = { providerId: provider.id, type: 'movie', name: 'Film 1', streamId: '1' } as const
  await data.saveWatchProgress({ ...film, position: 600, duration: 3000 })
  await catalog.parental.setParentalControl(true, '0427')
  // Unlocks first, because otherwise the check that `forgetUser` locks again would pass without
  // proving anything.
  catalog.parental.unlock()

  await catalog.forgetUser()
  expect(catalog.providers).toEqual([])
  expect(catalog.parental.isUnlocked).toBe(false)
  expect(await data.getRecentWatchHistory()).toEqual([])
  // Asks a restarted catalog as well, since the PIN could be gone from memory but still be stored.
  const again = restart()
  await again.listsChanged()
  expect(again.parental).toMatchObject({ isEnabled: false, hasPin: false })
})

test('migrates the film groups and adult marks of old versions once', async () => {
  const { catalog, data, store, preferences, provider } = await openCatalog({
    stored: { movies_favorite_groups: ['Cine', 'Drama'] },
  })
  await store(provider.id, 'live', [{ name: 'XXX Adult 18+', categoryName: 'XXX ADULTOS' }])
  catalog.sections.live.follow(() => everything)
  await catalog.listsChanged()
  expect(catalog.favorites.groupsOf('movies')).toEqual(['Cine', 'Drama'])
  await vi.waitFor(() => expect(catalog.sections.live.items[0]?.isAdultContent).toBe(true))
  // The old key has to disappear, or the next start would find the groups again.
  expect(preferences.keys()).not.toContain('movies_favorite_groups')

  // Installed after the first sync, so it sees only whether the second one classifies the items
  // again.
  const reclassify = vi.spyOn(data, 'reclassifyAdultFlags')
  await catalog.listsChanged()
  expect(reclassify).not.toHaveBeenCalled()
})

test('replaces an item that a screen keeps, even if the import has ended before the screen opened', async () => {
  const { catalog, data, provider, store } = await openCatalog()
  // Imports the same film with a different address for each day, so the address can't serve to
  // recognise it.
  const importFilm = async (day: number) => {
    await store(provider.id, 'movie', [{ name: 'Norte', url: `http://tv.example/${day}/norte.mkv` }])
    await catalog.itemsChanged()
  }
  await importFilm(1)
  const [film] = await data.findStreamsPage({ providerId: provider.id, type: 'movie', limit: 1 })
  // This import ends before anything follows the film, so no later event announces it.
  // `followItem` has to look for the current item as soon as it starts.
  await importFilm(2)
  // A plain variable, so replacing it in the callback triggers no MobX reaction.
  let kept = film!
  const stop = catalog.followItem(
    () => kept,
    today => {
      kept = today
    },
  )
  onTestFinished(stop)
  await vi.waitFor(() => expect(kept.url).toContain('/2/'))
  // Covers the other case, an import that ends while the item is being followed.
  await importFilm(3)
  await vi.waitFor(() => expect(kept.url).toContain('/3/'))
})

test('choosing one item after another sends no requests', async () => {
  const { catalog, data, provider, store } = await openCatalog()
  await store(provider.id, 'live', [{ name: 'Alba' }, { name: 'Brava' }])
  await catalog.listsChanged()
  const channels = await data.findStreamsPage({ providerId: provider.id, type: 'live', limit: 2 })
  // `deep: false` stores the channel objects as they are instead of turning them into observables.
  const kept = observable.box<StreamItem | undefined>(undefined, { deep: false })
  onTestFinished(catalog.followItem(() => kept.get(), vi.fn()))
  const look = vi.spyOn(data, 'findItemToday')
  // Each choice is an action of its own, so the follower reacts to both channels. Combined in one
  // action, it would see only the last.
  for (const channel of channels) runInAction(() => kept.set(channel))
  expect(look).not.toHaveBeenCalled()
})

test('films count as loading while their own list is open, and until the import of that list ends', async () => {
  const { catalog, provider, addProvider } = await openCatalog()
  const { movies } = catalog.sections
  const other = await addProvider('Otra')
  await catalog.activateProvider(provider.id)
  catalog.setVodLoadingFlags(provider.id, false, true)
  expect(movies.isImporting).toBe(true)
  // The import continues, but its list is no longer the active one, so the films of the open list
  // don't count as loading.
  await catalog.activateProvider(other.id)
  expect(movies.isImporting).toBe(false)
  await catalog.activateProvider(provider.id)
  // The end of another list's import must not clear the mark: `setImporting` ignores an id that
  // differs from the one it keeps.
  catalog.setVodLoadingFlags(other.id, false, false)
  expect(movies.isImporting).toBe(true)
  catalog.setVodLoadingFlags(provider.id, false, false)
  expect(movies.isImporting).toBe(false)
})

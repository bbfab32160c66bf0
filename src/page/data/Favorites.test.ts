/*
 * Checks that the user's marks (favourite items and groups, group filters, watched episodes)
 * survive imports, restarts, deleted lists and switches between lists. The tests store items, let
 * the catalog read the lists, change marks, import again and compare the result. Marks live both
 * in the preferences, under item addresses, and as flags on database rows, so several tests look
 * at both sides. Changed addresses reach the favourites through followMoves, which runs within
 * itemsChanged, syncFavoriteFlagsToDatabase and the first listsChanged of a catalog; which of
 * these a test calls is therefore part of what it checks.
 */
import { autorun } from 'mobx'
import { expect, onTestFinished, test, vi } from 'vitest'
import { newStreamItem, type StreamItem, type StreamType } from '../../core/catalog'
import { groupPatternsOf } from '../../core/userPreferences'
import { CatalogWriter } from '../../device/data/catalogWriter'
import { storeItems } from '../../device/data/storeItems.fixture'
import { numbered, openCatalog } from './catalog.fixture'

/**
 * The returned live and series items are snapshots taken before the test imports anything. Another
 * import gives the rows new ids, so these objects then stand for items on a page that was opened
 * earlier.
 */
async function openFavorites(stored?: object) {
  const opened = await openCatalog(
    stored && { stored: { 'telvane.user_preferences.v1': JSON.stringify(stored) } },
  )
  const { catalog, store, provider, data } = opened
  await store(provider.id, 'live', numbered('Canal', 3))
  await store(provider.id, 'series', numbered('Serie', 1))
  // The first call also waits for the upgrade of stored data, so that this can't change favourites
  // in the middle of a test.
  await catalog.listsChanged()
  const items = (type: 'live' | 'series') => data.findStreamsPage({ providerId: provider.id, type, limit: 9 })
  const [live, [series]] = [await items('live'), await items('series')]
  return { ...opened, items, live: live as [StreamItem, StreamItem, StreamItem], series: series! }
}

/** Opens a list whose channel addresses only contain their position, so that they change with the order. */
async function openCatalogOf(names: string[]) {
  const opened = await openCatalog()
  const { provider, data } = opened
  const store = (names: string[]) =>
    opened.store(
      provider.id,
      'live',
      names.map((name, i) => ({ name, url: `http://tv.example/${i}.ts` })),
    )
  await store(names)
  await opened.catalog.listsChanged()
  const items = () => data.findStreamsPage({ providerId: provider.id, type: 'live', limit: 9 })
  return { ...opened, store, items }
}

test('keeps favourites across imports and restarts, also in the database', async () => {
  const { catalog, live, series, store, provider, items, restart } = await openFavorites()
  for (const item of [live[0], series]) await catalog.favorites.toggleFavorite(item)
  await store(provider.id, 'live', numbered('Canal', 3))
  // Only the preferences know the favourites for certain after an import, so this call marks the
  // newly stored rows from them.
  await catalog.syncFavoriteFlagsToDatabase()

  const again = restart()
  await again.listsChanged()
  const imported = await items('live')
  // Makes sure that the import really replaced the rows. With the same ids, the checks below would
  // pass even if favourites depended on row ids.
  expect(imported[0]!.id).not.toBe(live[0].id)
  expect(imported.map(item => again.favorites.isFavorite(item))).toEqual([true, false, false])
  expect(imported.map(item => item.isFavorite)).toEqual([true, false, false])
  expect(again.favorites.isFavorite(series)).toBe(true)

  // This item has a current id, so the flag is changed directly on its row, unlike for the
  // outdated items in later tests.
  await again.favorites.toggleFavorite(imported[0]!)
  expect((await items('live'))[0]!.isFavorite).toBe(false)
})

test('keeps a favourite film whose file type changes', async () => {
  const { catalog, store, provider } = await openCatalog()
  // The film below names no list, so its mark goes to the active one. While no list is active, a
  // change to the marks is dropped silently.
  await catalog.listsChanged()
  const film = (ending: string) => ({
    name: 'Norte',
    url: `http://tv.example/movie/@${provider.id}:user/@${provider.id}:password/12.${ending}`,
  })
  await store(provider.id, 'movie', [film('mp4')])
  // With id 0 no row is looked up: the mark goes into the preferences by address, and keepFavorite
  // records it in the database.
  await catalog.favorites.toggleFavorite({ ...film('mp4'), id: 0, type: 'movie' })
  await store(provider.id, 'movie', [film('mkv')])
  await catalog.syncFavoriteFlagsToDatabase()
  // Exactly one key is expected: the new address must replace the old one, not join it.
  expect(catalog.favorites.itemKeys).toEqual([film('mkv').url])
})

test('favourites, favourite groups and hidden groups follow items that a playlist’s import puts in another section', async () => {
  const { catalog, provider, storeOptions } = await openCatalog()
  // One replacement has to contain channels, films and series together, so that an item can leave
  // one section and appear in another. The store helper takes a single type per call.
  const writer = new CatalogWriter(storeOptions)
  onTestFinished(() => writer.close())
  /** "live Noticias/La 1" is a channel in the group "Noticias". */
  const replace = async (...entries: string[]) => {
    const items = entries.map(entry => {
      // "movie FR Films/Trois" gives the type "movie", the group "FR Films" and the name "Trois".
      const [, type, categoryName = '', name = ''] = /^(\w+) (.+)\/(.+)$/.exec(entry)!
      // The address depends on the name alone, so an entry keeps it when its type or group
      // changes.
      return newStreamItem({ type: type as StreamType, categoryName, name, url: `http://tv.example/${name}` })
    })
    await storeItems(writer.replaceCatalog(provider.id), items)
    await catalog.itemsChanged()
    return items
  }
  const { favorites } = catalog
  const kinds = ['live', 'movies', 'series'] as const
  const groups = () => kinds.map(kind => favorites.groupsOf(kind))
  const hidden = () => kinds.map(kind => groupPatternsOf(catalog.preferences, kind, provider.id).exclude)

  const before = await replace(
    'live Noticias/La 1',
    'live Marea/Marea S01 E01',
    'live XXX Noche/Uno',
    'live FR Action/Deux',
    'movie FR Films/Trois',
    'movie Movies/Cine TV',
    'movie Movies/Norte',
  )
  for (const item of before) await favorites.toggleFavorite(item)
  await favorites.setFavoriteGroups('live', ['Noticias', 'Marea'])
  await favorites.setFavoriteGroups('movies', ['Movies'])
  await catalog.updateUserPreferences({ liveGroupExcludeFiltersByProvider: { [provider.id]: ['XXX', 'FR'] } })

  // Four entries change section and keep their address: Marea goes to series, XXX Noche and FR
  // Action to films, and Cine TV to channels.
  const now = [
    'live Noticias/La 1',
    'series Marea/Marea S01 E01',
    'movie XXX Noche/Uno',
    'movie FR Action/Deux',
    'movie FR Films/Trois',
    'live Movies/Cine TV',
    'movie Movies/Norte',
  ]
  const items = await replace(...now)
  expect(items.filter(item => !favorites.isFavorite(item))).toEqual([])
  // Marea has left the channels completely, so its favourite group leaves too. Movies is now split
  // between Cine TV, a channel, and Norte, still a film, so it is a favourite in both sections.
  expect(groups()).toEqual([['Noticias', 'Movies'], ['Movies'], ['Marea']])
  // French films were visible before, so they stay visible.
  expect(hidden()).toEqual([['XXX', 'FR'], ['XXX'], []])

  await favorites.toggleFavorite(items[1]!)
  await favorites.toggleFavoriteGroup('live', 'Movies')
  // The same entries again, so nothing moves. Marks that the user has just removed must not come
  // back.
  await replace(...now)
  expect(items.filter(item => !favorites.isFavorite(item))).toEqual([items[1]])
  expect(groups()).toEqual([['Noticias'], ['Movies'], ['Marea']])
})

test('favourite groups and group filters follow groups when only the symbols in their names change', async () => {
  const { catalog, provider, store } = await openCatalog()
  // Names and addresses depend on the position of the group, not on its name: the second channel
  // of the second group is always "Canal 1 2" at /1/2. A renamed group can thus be recognised by
  // its channels.
  const replace = async (...groups: string[]) => {
    const channels = groups.flatMap((categoryName, group) =>
      [1, 2, 3].map(n => ({
        categoryName,
        name: `Canal ${group} ${n}`,
        url: `http://tv.example/${group}/${n}`,
      })),
    )
    await store(provider.id, 'live', channels)
    await catalog.itemsChanged()
  }
  await replace('ES| Deportes', 'ES| Cine', 'FR| Info', 'XXX| Noche', 'Otros')
  const { favorites } = catalog
  await favorites.setFavoriteGroups('live', ['ES| Cine', 'Otros', 'ES| Deportes'])
  await catalog.updateUserPreferences({
    liveGroupIncludeFiltersByProvider: { [provider.id]: ['ES', 'Otros'] },
    liveGroupExcludeFiltersByProvider: { [provider.id]: ['XXX'] },
  })
  await replace('┃ES┃ Deportes', '┃ES┃ Cine', '┃FR┃ Info', '┃XXX┃ Noche', 'Otros')
  expect(favorites.groupsOf('live')).toEqual(['┃ES┃ Cine', 'Otros', '┃ES┃ Deportes'])
  const patterns = () => groupPatternsOf(catalog.preferences, 'live', provider.id)
  // The new spelling is added beside the old one. "Otros" kept its name and gets no second entry.
  const followed = { include: ['ES', '┃ES┃', 'Otros'], exclude: ['XXX', '┃XXX┃'] }
  expect(patterns()).toEqual(followed)
  // Groups in all languages now have the prefix "★", so it can't be used to hide only some of them.
  await replace('★ ES Deportes', '★ ES Cine', '★ FR Info', '★ XXX Noche', 'Otros')
  expect(favorites.groupsOf('live')).toEqual(['★ ES Cine', 'Otros', '★ ES Deportes'])
  expect(patterns()).toEqual(followed)
})

test('keeps the right favourites when a new import shifts the channel numbers, with or without an open window', async () => {
  const { catalog, store, provider, restart, items } = await openCatalogOf(['Uno', 'Dos', 'Tres'])
  for (const item of (await items()).slice(0, 2)) await catalog.favorites.toggleFavorite(item)
  // Uno moves from 0.ts to 1.ts, which was the address of Dos. Favourites that simply kept their
  // addresses would now be Cero and Uno.
  await store(['Cero', 'Uno', 'Dos', 'Tres'])
  // Both calls follow the same moves at once. The one that updates last must notice that they are
  // already applied; otherwise Uno's favourite, just moved to 1.ts, could be moved on to 2.ts.
  await Promise.all([catalog.itemsChanged(), catalog.syncFavoriteFlagsToDatabase()])
  // Two imports of which the open catalog isn't told. Uno goes to 2.ts and then 3.ts, and the
  // restarted catalog has to catch up with both steps in its first read.
  for (const names of [
    ['Otro', 'Cero', 'Uno', 'Dos'],
    ['Otro', 'Más', 'Cero', 'Uno', 'Dos'],
  ])
    await store(names)
  const again = restart()
  await again.listsChanged()
  const marked = (await items()).filter(item => again.favorites.isFavorite(item))
  expect(marked.map(({ name }) => name)).toEqual(['Uno', 'Dos'])
  // Finds a leftover address that belongs to no channel, which the filter above would not show.
  expect(again.favorites.itemKeys).toHaveLength(2)
  // The preferences hold the active list's favourites twice, in a plain field and under the list's
  // id. Following moves must keep the two equal.
  expect(again.preferences.favoriteStreamIds).toEqual(
    again.preferences.favoriteStreamIdsByProvider[provider.id],
  )
})

test('keeps a favourite that was marked on a page opened before the last import', async () => {
  const { catalog, provider, store, data } = await openCatalog()
  const renew = (day: number) =>
    store(provider.id, 'movie', [{ name: 'Norte', url: `http://tv.example/norte?day=${day}` }])
  await renew(1)
  await catalog.listsChanged()
  const [film] = await data.getHomeSampleStreams(provider.id)
  await renew(2)
  await catalog.itemsChanged()
  // The film still has the address and id of day 1, although day 2 is stored. The favourite must
  // nevertheless be found again as day 3.
  await catalog.favorites.toggleFavorite(film!)
  await renew(3)
  await catalog.itemsChanged()
  expect(catalog.favorites.itemKeys).toEqual(['http://tv.example/norte?day=3'])
})

test('an item unmarked on a page opened before the last import is unmarked in the database, too', async () => {
  const { catalog, live, store, provider, items } = await openFavorites()
  await catalog.favorites.toggleFavorite(live[0])
  await store(provider.id, 'live', numbered('Canal', 3))
  await catalog.itemsChanged()
  // The address still matches, so this unmarks the channel, but its old id finds no row. Without
  // the fallback to keepFavorite, the flag on the new row would remain.
  await catalog.favorites.toggleFavorite(live[0])
  expect((await items('live')).filter(item => item.isFavorite)).toEqual([])
})

test('recognises a favourite stored by row id in an old version, and removes it in all its forms', async () => {
  const { catalog, live, provider } = await openFavorites()
  const { favorites } = catalog
  await catalog.updateUserPreferences({
    favoriteStreamIdsByProvider: { [provider.id]: [String(live[0].id), live[0].url] },
  })
  expect(favorites.isFavorite(live[0])).toBe(true)
  await favorites.toggleFavorite(live[0])
  expect(favorites.itemKeys).toEqual([])
})

test('a tile redraws only when its own item is marked', async () => {
  const { catalog, live } = await openFavorites()
  const drawn: boolean[] = []
  // Runs once immediately, which gives the first false. The next two changes alter the preferences
  // but not the result for this item, so they must not cause another run.
  const stop = autorun(() => drawn.push(catalog.favorites.isFavorite(live[0])))
  await catalog.favorites.toggleFavorite(live[1])
  await catalog.favorites.toggleEpisodeWatched('7')
  await catalog.favorites.toggleFavorite(live[0])
  stop()
  expect(drawn).toEqual([false, true])
})

test('each list has its own favourites, groups and watched episodes', async () => {
  const { catalog, live, provider, addProvider, restart } = await openFavorites()
  const { favorites } = catalog
  await favorites.toggleFavorite(live[0])
  // Names are trimmed and blank ones dropped, while the user's order is kept: the result is B, A
  // and not an alphabetical list.
  await favorites.setFavoriteGroups('series', ['B', ' ', 'A'])
  await favorites.toggleFavoriteGroup('live', ' Deportes ')
  await favorites.toggleFavoriteGroup('live', ' ')
  await favorites.toggleEpisodeWatched(' 12 ')

  const other = await addProvider('Otra')
  await catalog.activateProvider(other.id)
  expect(favorites.itemKeys).toEqual([])
  expect(favorites.groupsOf('series')).toEqual([])
  expect(favorites.isEpisodeWatched('12')).toBe(false)
  // Written to the second list, so the first must still have just B and A after the restart.
  await favorites.toggleFavoriteGroup('series', 'C')

  const again = restart()
  await again.listsChanged()
  await again.activateProvider(provider.id)
  expect(again.favorites.itemKeys).toEqual([live[0].url])
  expect(again.favorites.groupsOf('series')).toEqual(['B', 'A'])
  expect(again.favorites.groupsOf('live')).toEqual(['Deportes'])
  expect(again.favorites.isEpisodeWatched('12')).toBe(true)
  await again.favorites.toggleEpisodeWatched('12')
  expect(again.favorites.isEpisodeWatched('12')).toBe(false)
})

test('restores the marks of a deleted list when it is added again, but not for another list or after its user has left', async () => {
  const { catalog, store, provider, addProvider } = await openCatalog()
  await catalog.listsChanged()
  const { favorites } = catalog
  // The address contains the list's id, so the same film has another address once the list is
  // added again under a new id. Marks can only be restored after translating the addresses.
  const film = (id: number, server = 'tv') => ({
    name: 'Norte',
    url: `http://${server}.example/movie/@${id}:user/@${id}:password/12.mkv`,
  })
  await store(provider.id, 'movie', [film(provider.id)])
  await favorites.toggleFavorite({ ...film(provider.id), id: 0, type: 'movie' })
  await favorites.toggleFavoriteGroup('movies', 'Cine')
  await favorites.toggleEpisodeWatched('12')
  await catalog.updateUserPreferences({ moviesGroupExcludeFiltersByProvider: { [provider.id]: ['XXX'] } })
  await catalog.deleteProviderAndSync(provider)

  const marks = () => [favorites.itemKeys, favorites.groupsOf('movies')]
  const add = async (server?: string) => {
    const { id } = await addProvider('Otra vez')
    await store(id, 'movie', [film(id, server)])
    await catalog.activateProvider(id)
    // Restores the marks, provided that the list has no favourites yet and at least one translated
    // address is among its items. The items must therefore be stored, and the list active, before
    // this call.
    await catalog.syncFavoriteFlagsToDatabase()
    return id
  }
  // On another server the translated address matches no stored item, so this list gets nothing and
  // the marks stay available for the right one.
  await add('other')
  expect(marks()).toEqual([[], []])
  const id = await add()
  expect(marks()).toEqual([[film(id).url], ['Cine']])
  expect(favorites.isEpisodeWatched('12')).toBe(true)
  expect(catalog.preferences.moviesGroupExcludeFiltersByProvider[id]).toEqual(['XXX'])

  await catalog.forgetList({ id })
  // "12" covers both the watched episode and the film's address. No copy may remain under any
  // former id either, or the next list added would get the marks back.
  expect(JSON.stringify(catalog.preferences)).not.toMatch(/12|Cine|XXX/)
  await add()
  expect(marks()).toEqual([[], []])
})

test('assigns marks from before the first provider to that provider only', async () => {
  // These fields belong to no list, as there was none when they were written. The first list takes
  // them over, and the second must not get a copy.
  const stored = { favoriteCategories: ['Noticias'], watchedEpisodeIds: ['5'] }
  const { catalog, addProvider } = await openFavorites(stored)
  expect(catalog.favorites.groupsOf('live')).toEqual(['Noticias'])
  expect(catalog.favorites.isEpisodeWatched('5')).toBe(true)
  await catalog.activateProvider((await addProvider('Otra')).id)
  expect(catalog.favorites.groupsOf('live')).toEqual([])
})

test('a reset removes all favourites but keeps the settings', async () => {
  const { catalog, live, data } = await openFavorites()
  await catalog.favorites.toggleFavorite(live[0])
  await catalog.updateUserPreferences({ quickZapping: true })
  // False asks for a real reset; true would only record that one has happened.
  await catalog.resetPersonalLibraryState(false)
  expect(catalog.favorites.isFavorite(live[0])).toBe(false)
  expect(catalog.preferences.quickZapping).toBe(true)
  await vi.waitFor(async () => expect((await data.getStreamById(live[0].id))?.isFavorite).toBe(false))
})

test('marks an item of another list there, and the current list stays the most recent one', async () => {
  const { catalog, live, provider, addProvider } = await openFavorites()
  const other = await addProvider('Otra')
  await catalog.activateProvider(other.id)
  // The channel belongs to the first list while the second is active, so the mark is stored under
  // the first list's id and must not appear among the current favourites.
  await catalog.favorites.toggleFavorite(live[0])
  expect(catalog.favorites.isFavorite(live[0])).toBe(true)
  expect(catalog.favorites.itemKeys).toEqual([])
  // Storing a mark for another list must not make that list count as the most recently used one.
  expect(catalog.preferences.recentProviderKeys[0]).toBe(String(other.id))
  await catalog.activateProvider(provider.id)
  expect(catalog.favorites.itemKeys).toEqual([live[0].url])
})

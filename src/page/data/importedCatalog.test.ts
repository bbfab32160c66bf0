import { expect, onTestFinished, test } from 'vitest'
import { memoryPreferences } from '../../core/preferences'
import { memorySecrets } from '../../device/data/store.fixture'
import { ParentalPin } from '../../device/platform/parentalPin'
import { setUpImports } from '../sources/imports/importing.fixture'
import { allGroups } from './CatalogSection'
import { CatalogState } from './CatalogState'

async function openCatalog() {
  const imports = await setUpImports()
  const catalog = new CatalogState({
    data: imports.data,
    preferences: memoryPreferences(),
    parentalPin: new ParentalPin(memorySecrets()),
    guide: { configureXmltvEpgUrl() {} },
    locale: { preferred: 'es' },
    isTvDevice: false,
  })
  onTestFinished(() => catalog[Symbol.dispose]())
  imports.notifier.services.catalog = catalog
  await catalog.listsChanged()
  return { ...imports, catalog }
}

test('shows what an import brought, or the previous items if it failed', async () => {
  const { notifier, catalog, world, addAccount, addPlaylist } = await openCatalog()
  const { live, movies } = catalog.sections
  const everything = { group: allGroups, search: '', favoritesOnly: false }
  live.follow(() => everything)
  movies.follow(() => everything)

  expect(await notifier.startImport(await addAccount(world.account))).toBe(true)
  expect([live.items.length, movies.items.length]).toEqual([23, 27])

  world.spoil('evening.m3u', { body: '#EXTM3U\n' })
  expect(await notifier.importNewProvider(await addPlaylist(world.playlistUrl))).toBe(false)
  expect(live.items).toHaveLength(23)
})

test.each([
  ['at the same addresses', 'http://a.example/movie/eva/faro/7.mkv'],
  ['as another file', 'http://a.example/movie/eva/faro/7.mp4'],
  ['on another server', 'http://b.example/movie/eva/faro/7.mkv'],
])(
  'restores the favourites when a list that claimed to have expired for a day returns %s',
  async (_how, later) => {
    const { notifier, catalog, world, data, addPlaylist, items } = await openCatalog()
    const provider = await addPlaylist(world.playlistUrl)
    const importList = async (name: string, url: string) => {
      const restore = world.spoil('evening.m3u', { body: `#EXTM3U\n#EXTINF:-1,${name}\n${url}\n` })
      expect(await notifier.startImport(provider)).toBe(true)
      restore()
      return (await items(provider, 'movie'))[0]!
    }
    const film = await importList('Marea (2018)', 'http://a.example/movie/eva/faro/7.mkv')
    await catalog.favorites.toggleFavorite(film)
    const { type, name, url: streamId } = film
    await data.saveWatchProgress({ providerId: provider.id, type, name, streamId, position: 9, duration: 90 })

    await importList('Your subscription has expired', 'http://a.example/expired.mp4')
    const again = await importList(name, later)
    await catalog.syncFavoriteFlagsToDatabase()
    expect(again.name).toBe(name)
    expect(catalog.favorites.isFavorite(again)).toBe(true)
    expect(await data.getResumeProgress([again.url], provider.id)).toHaveLength(1)
  },
)

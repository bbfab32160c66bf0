import { expect, test } from 'vitest'
import { memoryPreferences } from '../../core/preferences'
import { memorySecrets } from '../../device/data/store.fixture'
import { ParentalPin } from '../../device/platform/parentalPin'
import { setUpImports } from '../sources/imports/importing.fixture'
import { allGroups } from './CatalogSection'
import { CatalogState } from './CatalogState'

test('a screen shows what an import brought, and after one that failed what was there before', async () => {
  const { notifier, data, world, addAccount, addPlaylist } = await setUpImports()
  const services = {
    data,
    preferences: memoryPreferences(),
    parentalPin: new ParentalPin(memorySecrets()),
    guide: { configureXmltvEpgUrl() {} },
    isTvDevice: false,
  }
  using catalog = new CatalogState(services)
  notifier.services.catalog = catalog
  await catalog.listsChanged()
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

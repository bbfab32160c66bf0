/*
 * Runs `LocalDatabase` against real files in a temporary folder, through opening, restarts, a
 * timeout and damage to the store. A restart is a second `LocalDatabase` on the same folder after
 * the first was closed, so what it returns must have come from disk. The tests with damage change
 * the file between those two steps.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { newProvider } from '../../core/catalog'
import { AccountStore } from '../platform/accounts'
import { openDirectories } from '../platform/directories'
import { SecretStore } from '../platform/secrets'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import type { TitleLookup } from './api'
import { CatalogWriter } from './catalogWriter'
import { LocalDatabase } from './localDatabase'
import { damagePage, items } from './store.fixture'
import { storeItems } from './storeItems.fixture'

function database(folder = temporaryFolder()) {
  const directories = openDirectories(folder)
  const secrets = new SecretStore(directories.root)
  const database = new LocalDatabase({ directories, isTvDevice: false, secrets })
  // Also runs for a database that the test has closed itself, so `close` must allow a second call.
  onTestFinished(() => database.close())
  return database
}

test('fails until the store is open, and opens it once for simultaneous callers', async () => {
  const local = database()
  expect(() => local.data).toThrow('antes de usar la base de datos.')
  const starts = await Promise.all([local.init(), local.init()])
  expect(starts).toEqual([{ databaseWasReset: false }, { databaseWasReset: false }])
  expect(await local.data.getAllProviders()).toEqual([])
})

test('keeps stored data after a restart', async () => {
  const folder = temporaryFolder()
  const before = database(folder)
  await before.init()
  const account = { xtreamBaseUrl: 'http://tv.example:8080', xtreamUser: 'ana', xtreamPassword: 'secret' }
  const saved = await before.data.saveProvider(newProvider({ isM3u: false, name: 'Casa', ...account }))
  await before.close()

  const after = database(folder)
  await after.init()
  expect(await after.data.getAllProviders()).toHaveLength(1)
  expect(await after.data.getProviderById(saved.id)).toEqual(saved)
  expect(saved).toMatchObject(account)
})

test('finds titles right after an import, even if the player ended before making their keys', async () => {
  const folder = temporaryFolder()
  const before = database(folder)
  await before.init()
  const { id: providerId } = await before.data.saveProvider(newProvider({ isM3u: true, name: 'Casa' }))
  const writer = new CatalogWriter(before.storeOptions)
  await storeItems(writer.replaceCatalog(providerId), items(20_000))
  await writer.close()
  const lookup: TitleLookup = { providerId, type: 'movie', titles: [{ names: ['Film 12345'] }] }
  // The lookup is left running so that `close` interrupts it while keys for 20,000 names are still
  // being made. The `catch` is attached at once, since the promise may be rejected while `close`
  // is awaited, before anything else handles it.
  const cutOff = before.data.findTitles(lookup).catch(() => 'cut off')
  await before.close()
  expect(await cutOff).toBe('cut off')

  const after = database(folder)
  await after.init()
  expect(await after.data.findTitles(lookup)).toMatchObject([{ name: 'Film 12345' }])
})

test('gives up if opening takes too long, and starts afresh the next time', async () => {
  const local = database()
  const given = local.init()
  // Called while `init` is still running: the pending promise must be rejected rather than left
  // hanging, and `data` must throw again until the next `init`.
  await local.recoverFromInitTimeout()
  await expect(given).rejects.toThrow('cierra la app por completo y vuelve a abrir')
  expect(() => local.data).toThrow()
  await local.init()
  expect(await local.data.hasUsableProvider()).toBe(false)
})

test('replaces a broken store, reports that once, and keeps its passwords as long as the broken store itself', async () => {
  const folder = temporaryFolder()
  const file = join(openDirectories(folder).support, 'telvane.db')
  const addList = async ({ data }: LocalDatabase, name: string) => {
    const account = { xtreamBaseUrl: 'http://h', xtreamUser: 'u', xtreamPassword: name }
    return (await data.saveProvider(newProvider({ isM3u: false, name, ...account }))).id
  }
  // Overwrites the start of the file, where SQLite expects its own header, so the file no longer
  // counts as a database.
  const breakStore = () =>
    writeFileSync(file, 'not a database at all, but long enough to be read as the head of one'.repeat(200))
  const passwords = async () => {
    const accounts = new AccountStore(new SecretStore(folder))
    return Promise.all([1, 2, 3].map(async id => (await accounts.read(id))?.password))
  }
  const first = database(folder)
  await first.init()
  expect(await addList(first, 'first')).toBe(1)
  await first.close()
  breakStore()

  const second = database(folder)
  // `open` comes first to show that the report isn't lost when the store was opened before `init`.
  // The first `init` delivers it, the second no longer does.
  await second.open()
  expect([await second.init(), await second.init()]).toEqual([
    { databaseWasReset: true },
    { databaseWasReset: false },
  ])
  expect(await second.data.getAllProviders()).toEqual([])
  // The new store is empty but goes on counting at 2. If it gave out id 1 again, the new list's
  // password would take the place of the one still kept for the broken store.
  expect(await addList(second, 'second')).toBe(2)
  expect(await passwords()).toEqual(['first', 'second', undefined])
  await second.close()
  breakStore()

  const third = database(folder)
  await third.init()
  expect(await addList(third, 'third')).toBe(3)
  // The second broken store has taken the place of the first, so password 1 goes and password 2
  // stays.
  expect(await passwords()).toEqual([undefined, 'second', 'third'])
  await third.close()
  // SQLite opens a file of zero bytes as a new, empty database, so this isn't a broken store to
  // set aside. Password 3 therefore goes, while password 2 stays with the broken store that is
  // still kept.
  writeFileSync(file, '')

  await database(folder).init()
  expect(await passwords(), 'nothing is left of a store that was emptied').toEqual([
    undefined,
    'second',
    undefined,
  ])
})

// The number is the least count of the 450 records that must survive: damage to `WatchHistory` may
// cost up to 150 of them, damage to `watchedOnce` none.
test.each([
  ['WatchHistory', 300],
  ['watchedOnce', 450],
])(
  'a damaged page of %s only loses its own records; lists, new progress and imports still work',
  async (part, left) => {
    const folder = temporaryFolder()
    const before = database(folder)
    await before.init()
    const { id: providerId } = await before.data.saveProvider(newProvider({ isM3u: true, name: 'Casa' }))
    const watch = ({ data }: LocalDatabase, film: number) =>
      data.saveWatchProgress({
        providerId,
        streamId: `http://tv.example/${film}`,
        type: 'movie',
        name: `Film ${film}`,
        position: 60,
        duration: 600,
      })
    for (let film = 0; film < 450; film++) await watch(before, film)
    await before.close()
    damagePage(join(openDirectories(folder).support, 'telvane.db'), part)

    const after = database(folder)
    // Damage to one page must not lead to replacing the whole store, which would lose the lists
    // too.
    expect(await after.init()).toEqual({ databaseWasReset: false })
    const watched = async () => {
      // Asks for 451 films, one more than were watched, so that film 450, saved after the damage,
      // is counted as well.
      const keys = Array.from({ length: 451 }, (_, film) => `http://tv.example/${film}`)
      return (await after.data.getResumeProgress(keys, providerId)).length
    }
    const kept = await watched()
    expect(kept).toBeGreaterThanOrEqual(left)
    await watch(after, 450)
    expect(await watched()).toBe(kept + 1)
    const writer = new CatalogWriter(after.storeOptions)
    await storeItems(writer.replaceCatalog(providerId), items(10))
    await writer.close()
    expect(await after.data.getAllProviders()).toHaveLength(1)
  },
)

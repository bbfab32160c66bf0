/*
 * Checks how the records of lists are saved, changed, activated and removed, and above all where
 * their passwords end up. Each test opens its own store, which already holds one active provider
 * without a usable source. Records are written through `Providers`, or through `DataService` where
 * items and history matter too, and then read back: `byId` gives the real password, while `all`
 * and `active` give placeholders.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { fillInAccounts } from '../../core/addresses/accounts'
import { newProvider } from '../../core/catalog'
import { AccountStore } from '../platform/accounts'
import { CatalogWriter } from './catalogWriter'
import { DataService } from './dataService'
import { items, openTestStore } from './store.fixture'
import { storeItems } from './storeItems.fixture'

/**
 * Both samples hold the same password. Its plus sign must be written as %2B in the playlist's
 * query, where a bare + would mean a space.
 */
const xtream = {
  isM3u: false,
  name: 'Cuenta',
  xtreamBaseUrl: 'http://tv.example:8080',
  xtreamUser: 'ana',
  xtreamPassword: 'geheim+1',
}
const playlist = {
  isM3u: true,
  name: 'Lista',
  m3uUrl: 'http://tv.example/get.php?username=ana&password=geheim%2B1&type=m3u_plus',
}

test.each([xtream, playlist])(
  'returns the password of "$name", but never writes it to the database',
  async given => {
    const { providers, storeOptions, connection } = await openTestStore()
    const saved = await providers.save(newProvider(given))
    await providers.update(saved.id, { lastSyncStatus: 'ok', channelCount: 5 })
    const renamed = await providers.save({ ...saved, name: 'Otra' })
    expect(await providers.byId(saved.id)).toMatchObject({ ...given, name: 'Otra' })
    expect(renamed).toEqual(await providers.byId(saved.id))
    connection.db.pragma('wal_checkpoint(TRUNCATE)')
    for (const file of readdirSync(storeOptions.documents)) {
      // Latin-1 turns each byte into one character, so binary files can be searched too. Only
      // "geheim" is searched for, because the rest of the password is written as +1 or as %2B1.
      expect(readFileSync(join(storeOptions.documents, file), 'latin1')).not.toContain('geheim')
    }
  },
)

test.each([xtream, playlist])(
  'lists contain placeholders for the account of "$name", and saving them keeps it',
  async given => {
    const { providers } = await openTestStore()
    const { id } = await providers.save(newProvider(given))
    await providers.setActive(id)
    const noted = await providers.update(id, { lastSyncStatus: 'ok' })
    for (const shown of [
      await providers.active(),
      (await providers.all()).find(one => one.id === id),
      noted,
    ]) {
      expect(JSON.stringify(shown)).not.toContain('geheim')
      await providers.save({ ...shown!, name: 'Otra' })
      // Here the changes do contain account fields, so `update` takes the path that saves the
      // account. The placeholders must be turned back into the real values first, or they would
      // replace the password.
      await providers.update(id, { m3uUrl: shown!.m3uUrl, xtreamPassword: shown!.xtreamPassword })
      expect(await providers.byId(id)).toMatchObject({ ...given, name: 'Otra' })
    }
    expect(await providers.hasUsable()).toBe(true)
  },
)

test('accepts an address without "http://", and names a list without a name after its server', async () => {
  const { providers } = await openTestStore()
  const saved = await providers.save(newProvider({ isM3u: true, name: ' ', m3uUrl: 'tv.example:81/a.m3u' }))
  expect(saved).toMatchObject({ name: 'tv.example', m3uUrl: 'http://tv.example:81/a.m3u' })
  // Turns the playlist into an Xtream account. The empty name is completed from the merged record,
  // so it comes from the new server, again without the port.
  const account = { isM3u: false, m3uUrl: null, xtreamBaseUrl: 'line.example:80', name: '' }
  expect(await providers.update(saved.id, account)).toMatchObject({ name: 'line.example' })
})

test('an import’s status updates only change their own fields', async () => {
  const { providers } = await openTestStore()
  const saved = await providers.save(newProvider(xtream))
  // `update` may read the record before the rename is written. It writes just the columns named in
  // its changes, so an old name it has read can't undo the new one.
  const [, noted] = await Promise.all([
    providers.save({ ...saved, name: 'Neu' }),
    providers.update(saved.id, { lastSyncMessage: 'Importación completada (5 canales).' }),
  ])
  expect(noted).not.toBeNull()
  expect(await providers.byId(saved.id)).toMatchObject({
    name: 'Neu',
    lastSyncMessage: 'Importación completada (5 canales).',
  })
  expect(await providers.update(99, { channelCount: 1 })).toBeNull()
  await expect(providers.save({ ...saved, id: 99 })).rejects.toThrow()
})

test('keeps a password pasted with a space as typed, but sends it without the space', async () => {
  const { providers, secrets } = await openTestStore()
  const { id } = await providers.save(newProvider({ ...xtream, xtreamPassword: ' geheim ' }))
  expect(await providers.byId(id)).toMatchObject({ xtreamPassword: ' geheim ' })
  const account = await new AccountStore(secrets).read(id)
  // The 2 is the id of the list just saved, which follows the store's first one. The pattern below
  // ends with $, so a trailing space, encoded or not, would fail.
  const address = 'http://tv.example:8080/player_api.php?password=@2:password'
  expect(fillInAccounts(address, new Map([[id, account!]]))).toMatch(/password=geheim$/)
})

test('forgets a password that was cleared', async () => {
  const { providers, secrets } = await openTestStore()
  const saved = await providers.save(newProvider(xtream))
  await providers.save({ ...saved, xtreamPassword: '' })
  expect(secrets.values.size).toBe(0)
  expect(await providers.hasUsable()).toBe(false)
})

test('one provider is active, or none if the requested one is gone', async () => {
  const { providers, provider } = await openTestStore()
  const second = await providers.save(newProvider({ ...playlist, isActive: true }))
  const active = async () =>
    (await providers.all()).filter(provider => provider.isActive).map(provider => provider.id)
  expect([second.isActive, await active()], 'a new list has nothing to show yet').toEqual([
    false,
    [provider.id],
  ])
  await providers.setActive(second.id)
  expect(await active()).toEqual([second.id])
  // `isActive` isn't among the columns that `save` writes, so saving an existing record can't
  // switch lists.
  await providers.save({ ...provider, isActive: true })
  expect(await active()).toEqual([second.id])
  await providers.setActive(provider.id)
  expect(await active()).toEqual([provider.id])
  // Activating compares the id of every row with 99, so the flag is cleared everywhere.
  await providers.setActive(99)
  expect(await active()).toEqual([])
})

// Each case gives the notes for two lists, the index of the expected one and whether it becomes
// active. In the first, index 1 is newer but its status is "error", so index 0 wins. In the last,
// neither has items, so index 1 is returned but stays inactive.
test.each([
  [
    'the newest imported one',
    [
      { channelCount: 3, lastSyncStatus: 'ok' },
      { channelCount: 3, lastSyncStatus: 'error' },
    ] as const,
    0,
    true,
  ],
  ['the newest one if none was imported', [{ channelCount: 3 }, { channelCount: 3 }] as const, 1, true],
  ['the newest one, without activating it, if all are empty', [{}, {}] as const, 1, false],
])('without an active provider, chooses %s', async (_title, notes, chosen, becomesActive) => {
  const { providers, provider } = await openTestStore()
  await providers.remove(provider.id)
  const ids: number[] = []
  for (const [i, note] of notes.entries()) {
    const { id } = await providers.save(newProvider(playlist, i + 10))
    await providers.update(id, note)
    ids.push(id)
  }
  expect(await providers.healActive()).toMatchObject({ id: ids[chosen], isActive: becomesActive })
})

test('deletes everything that belongs to a provider, and never reuses its id', async () => {
  const { connection, providers, provider, secrets, storeOptions } = await openTestStore()
  const data = new DataService(connection, secrets, storeOptions.documents)
  const other = await data.saveProvider(newProvider(playlist))
  const account = await data.saveProvider(newProvider(xtream))
  await data.setActiveProvider(account.id)
  const writer = new CatalogWriter(storeOptions)
  // More than `deleteRetiredStreams` deletes in one turn: at 2000 rows each, it needs turns of
  // 2000, 2000 and 1000.
  const list = items(5000)
  await storeItems(writer.replaceCatalog(account.id), list)
  await writer.finishImport(account.id)
  await writer.replaceCategoriesForProvider(account.id, 'movie', ['Cine'])
  await writer.close()
  const watched = { streamId: 'x', type: 'movie', name: 'x', position: 5, duration: 9 } as const
  await data.saveWatchProgress({ ...watched, providerId: account.id })
  await data.saveWatchProgress({ ...watched, providerId: other.id })

  await data.deleteProviderWithStreams(account.id)
  expect(await data.getStreamsByIds([list[0]!.id])).toEqual([])
  expect(await data.getDistinctCategories(account.id, 'movie')).toEqual([])
  expect((await data.getRecentWatchHistory()).map(record => record.providerId)).toEqual([other.id])
  expect((await data.getActiveProvider())?.id).toBe(other.id)
  expect([...secrets.values.keys()]).toEqual([`account-${other.id}`])
  expect(readdirSync(storeOptions.documents).filter(file => file.includes(`_${account.id}.`))).toEqual([])
  // Removing a provider only marks its editions as retired, which hides the items at once. Their
  // rows disappear later, so this check has to wait.
  await expect.poll(() => connection.get('SELECT count(*) AS rows FROM StreamItem')).toEqual({ rows: 0 })
  // The deleted list had id 3, the highest; taking the highest remaining id plus one would give 3
  // again. `sqlite_sequence` still remembers 3, so the new list gets 4.
  expect((await data.saveProvider(newProvider(xtream))).id).toBeGreaterThan(account.id)
  expect(await providers.byId(provider.id)).not.toBeNull()
})

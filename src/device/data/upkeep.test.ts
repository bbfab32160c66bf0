import { expect, test, vi } from 'vitest'
import { systemClock } from '../../core/clock'
import { CatalogReplacement } from './catalogReplacement'
import type { Connection } from './connection'
import { deleteRetiredStreams } from './retiredStreams'
import { items, openTestStore, type TestStoreOptions } from './store.fixture'
import { getHomeSampleStreams } from './streams'
import { clearPersonalLibraryRecords, retireUnfinishedImports, runDatabaseMigrations } from './upkeep'
import { getRecentWatchHistory, saveWatchProgress } from './watchHistory'

const rowsOf = (connection: Connection) =>
  connection.get<{ rows: number }>('SELECT count(*) AS rows FROM StreamItem')!.rows

const film = { providerId: 1, streamId: 'x', type: 'movie', name: 'x', position: 5, duration: 9 } as const

async function storeWith(count: number, fields: Parameters<typeof items>[1], options?: TestStoreOptions) {
  const store = await openTestStore(options)
  const replacement = new CatalogReplacement(store.connection, {
    providerId: store.provider.id,
    types: ['movie'],
  })
  await replacement.put(items(count, fields))
  return { ...store, replacement }
}

test('marks Arabic items, and assigns history without a provider to the active one', async () => {
  const { connection, provider, replacement } = await storeWith(12_001, { languageTag: 'AR' })
  await replacement.put(items(1, { languageTag: 'ar' }))
  await saveWatchProgress(connection, { ...film, providerId: 0 })
  await saveWatchProgress(connection, { ...film, providerId: 0, streamId: 'y' })
  await saveWatchProgress(connection, { ...film, providerId: provider.id, name: 'own' })
  await runDatabaseMigrations(connection)
  expect(connection.get('SELECT sum(isArabic) AS marked FROM StreamItem')).toEqual({ marked: 12_001 })
  expect(getRecentWatchHistory(connection)).toMatchObject([
    { providerId: provider.id, streamId: 'x', name: 'own' },
    { providerId: provider.id, streamId: 'y' },
  ])
})

test.each([
  ['was cleared before', false],
  ['is recorded as cleared elsewhere', true],
])('a personal library that %s is never cleared again', async (_, wasDone) => {
  const { connection } = await storeWith(0, {})
  await clearPersonalLibraryRecords(connection, wasDone)
  await saveWatchProgress(connection, film)
  expect(await clearPersonalLibraryRecords(connection, false)).toBe(false)
  expect(getRecentWatchHistory(connection)).toHaveLength(1)
})

test('clears the personal library, but keeps the catalog', async () => {
  const { connection, provider, replacement } = await storeWith(7000, { isFavorite: true })
  await replacement.finish()
  await saveWatchProgress(connection, film)
  expect(await clearPersonalLibraryRecords(connection, false)).toBe(true)
  const favorites = getHomeSampleStreams(connection, provider.id).filter(item => item.isFavorite)
  expect([getRecentWatchHistory(connection), favorites]).toEqual([[], []])
  expect(rowsOf(connection)).toBe(7000)
})

test('the next start cleans up after a killed import or a deletion', async () => {
  const { connection, provider, replacement } = await storeWith(5000, {})
  await replacement.finish()
  await new CatalogReplacement(connection, { providerId: provider.id, types: ['movie'] }).put(items(3000))
  await retireUnfinishedImports(connection)
  await runDatabaseMigrations(connection)
  expect(rowsOf(connection)).toBe(5000)

  connection.run('DELETE FROM IptvProvider')
  await retireUnfinishedImports(connection)
  await runDatabaseMigrations(connection)
  expect(rowsOf(connection)).toBe(0)
})

/** Makes transactions that delete more than `most` rows fail with this code. */
function limitRows(connection: Connection, most: number, code: string) {
  const sizes: number[] = []
  const write = connection.writeTxn.bind(connection)
  vi.spyOn(connection, 'writeTxn').mockImplementation(action =>
    write(() => {
      const before = rowsOf(connection)
      const result = action()
      const size = before - rowsOf(connection)
      if (size > most) throw Object.assign(new Error('pressure'), { code })
      if (size) sizes.push(size)
      return result
    }),
  )
  return sizes
}

const hurried = {
  ...systemClock,
  after: (_delayMs: number, action: () => void) => systemClock.after(0, action),
}

test.each([
  ['SQLITE_FULL', false, 400, 400],
  ['SQLITE_NOMEM', false, 60, 50],
  ['SQLITE_BUSY', true, 10, 6],
  ['SQLITE_FULL', true, 1, 1],
])(
  '%s: deletions get smaller until they succeed (TV: %s, room for %i rows)',
  async (code, isTvDevice, most, expected) => {
    const { connection, replacement } = await storeWith(800, {}, { isTvDevice, clock: hurried })
    await replacement.discard()
    const sizes = limitRows(connection, most, code)
    expect(await deleteRetiredStreams(connection)).toBe(800)
    expect(Math.max(...sizes)).toBe(expected)
  },
)

test.each(['SQLITE_FULL', 'SQLITE_READONLY'])('reports a deletion that can’t continue: %s', async code => {
  const { connection, replacement } = await storeWith(10, {}, { clock: hurried })
  await replacement.discard()
  limitRows(connection, 0, code)
  await expect(deleteRetiredStreams(connection)).rejects.toMatchObject({ code })
  expect(rowsOf(connection)).toBe(10)
})

import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { newProvider } from '../../core/catalog'
import { openDirectories } from '../platform/directories'
import { SecretStore } from '../platform/secrets'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import { LocalDatabase } from './localDatabase'

function database(folder = temporaryFolder()) {
  const directories = openDirectories(folder)
  const secrets = new SecretStore(directories.root)
  const database = new LocalDatabase({ directories, isTvDevice: false, secrets })
  onTestFinished(() => database.close())
  return database
}

test('nothing is answered before the store is open, and simultaneous callers open it once', async () => {
  const local = database()
  expect(() => local.data).toThrow('antes de usar la base de datos.')
  const starts = await Promise.all([local.init(), local.init()])
  expect(starts).toEqual([{ databaseWasReset: false }, { databaseWasReset: false }])
  expect(await local.data.getAllProviders()).toEqual([])
})

test('what was stored is there after a restart', async () => {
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

test('an opening that takes too long is given up, and the next one starts afresh', async () => {
  const local = database()
  const given = local.init()
  await local.recoverFromInitTimeout()
  await expect(given).rejects.toThrow('cierra la app por completo y vuelve a abrir')
  expect(() => local.data).toThrow()
  await local.init()
  expect(await local.data.hasUsableProvider()).toBe(false)
})

test('a broken store is replaced once, told once, and forgets its passwords', async () => {
  const folder = temporaryFolder()
  const before = database(folder)
  await before.init()
  await before.data.saveProvider(
    newProvider({
      isM3u: false,
      name: 'Casa',
      xtreamBaseUrl: 'http://h',
      xtreamUser: 'u',
      xtreamPassword: 'p',
    }),
  )
  await before.close()
  const file = join(openDirectories(folder).support, 'telvane.db')
  writeFileSync(file, 'not a database at all, but long enough to be read as the head of one'.repeat(200))

  const after = database(folder)
  await after.open()
  expect([await after.init(), await after.init()]).toEqual([
    { databaseWasReset: true },
    { databaseWasReset: false },
  ])
  expect(await after.data.getAllProviders()).toEqual([])
  expect(await new SecretStore(folder).keys()).toEqual([])
})

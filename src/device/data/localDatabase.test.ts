import { expect, onTestFinished, test } from 'vitest'
import { newProvider } from '../../core/catalogue'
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
  expect(await after.data.getAllProviders()).toEqual([saved])
  expect(saved).toMatchObject(account)
})

test('a thread that dies is replaced', async () => {
  const local = database()
  await local.init()
  await local.recoverFromInitTimeout()
  expect(() => local.data).toThrow()
  await local.init()
  expect(await local.data.hasUsableProvider()).toBe(false)
})

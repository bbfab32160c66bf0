import { expect, test, vi } from 'vitest'
import type { User } from '../../core/account/user'
import { memoryPreferences } from '../../core/preferences'
import type { AppObjects } from '../window/AppObjects'
import { BackgroundStart } from './BackgroundStart'

const vera: User = { uid: 'vera', email: 'vera@correo.example' }
const settled = () => new Promise(resolve => setTimeout(resolve, 5))

function appWith({
  user,
  preferences = memoryPreferences(),
}: {
  user: User | null
  preferences?: ReturnType<typeof memoryPreferences>
}) {
  const done: string[] = []
  const step = (name: string) => vi.fn(async () => void done.push(name))
  const catalog = {
    initialSyncDone: Promise.resolve(),
    listsChanged: step('catalog'),
    resetPersonalLibraryState: step('reset'),
  }
  const device = { data: { runDatabaseMigrations: step('migrations') } }
  const services = {
    startWatchProgressSync: step('progress'),
    ensureEngineReady: step('engine'),
  }
  const imports = { isImporting: false }
  const objects = { catalog, device, imports, preferences, currentUser: { user } } as unknown as AppObjects
  return { objects, services, done, catalog }
}

test.each([
  ['a phone without a user', false, null, 'catalog engine migrations progress reset'],
  ['a TV with a user', true, vera, 'catalog engine migrations progress reset'],
  ['a TV without a user', true, null, 'migrations reset'],
])('%s starts with what it can show', async (_, isTvDevice, user, expected) => {
  const { objects, services, done } = appWith({ user })
  new BackgroundStart(objects, isTvDevice, services).start()
  await settled()
  expect(done.sort().join(' ')).toBe(expected)
})

test('starts a late service once, and again only after it has failed', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { objects, services } = appWith({ user: vera })
  services.ensureEngineReady.mockRejectedValueOnce(new Error('no engine'))
  const background = new BackgroundStart(objects, true, services)
  for (let start = 0; start < 3; start++) {
    background.startDeferredServices()
    await settled()
  }
  expect(services.ensureEngineReady).toHaveBeenCalledTimes(2)
  expect(services.startWatchProgressSync).toHaveBeenCalledTimes(1)
})

test('keeps marks made after a failed reset at the next start', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const preferences = memoryPreferences()
  for (let start = 0; start < 2; start++) {
    const { objects, services, catalog } = appWith({ user: vera, preferences })
    catalog.resetPersonalLibraryState.mockRejectedValue(new Error('locked'))
    new BackgroundStart(objects, false, services).start()
    await settled()
    expect(catalog.resetPersonalLibraryState).toHaveBeenCalledExactlyOnceWith(start > 0)
  }
})

import { observable, runInAction } from 'mobx'
import { expect, test, vi } from 'vitest'
import type { User } from '../../core/account/user'
import { ManualClock } from '../../core/clock'
import { memoryPreferences } from '../../core/preferences'
import { CurrentUser } from '../account/CurrentUser'
import { SetupGateState } from '../sources/SetupGateState'
import { SessionGate } from './SessionGate'

const vera: User = { uid: 'vera', email: 'vera@correo.example' }
const leo: User = { uid: 'leo', email: null }

/** A session gate on a device where Vera has accepted the declaration. */
async function openGate({ user = null as User | null, isTvDevice = false, accepted = 3, lists = true } = {}) {
  const clock = new ManualClock()
  let tell: (user: User | null) => void = () => {}
  const currentUser = new CurrentUser({
    async onUserChange(listener) {
      tell = listener
      listener(user)
      return { [Symbol.dispose]() {} }
    },
    hasGoogleSignIn: async () => false,
  })
  await currentUser.load()
  const account = {
    isResponsibleUseAccepted: vi.fn(async (uid: string) => uid === 'vera' && accepted >= 3),
    syncResponsibleUseToCloud: vi.fn(async () => true),
    importWebCreatedProviders: vi.fn(async () => 0),
  }
  const hasUsableStoredProvider = vi.fn(async () => lists)
  const imports = observable({ isImporting: false, isSilentRefreshing: false })
  const started: string[] = []
  const preferences = memoryPreferences({
    'telvane.responsible_use.vera.accepted_version': accepted,
    main_shell_last_tab_index: 5,
  })
  const gate = new SessionGate(
    {
      currentUser,
      account,
      preferences,
      hasUsableStoredProvider,
      setupGate: new SetupGateState(hasUsableStoredProvider),
      catalog: { listsChanged: async () => started.push('catalog') > 0 },
      imports,
      background: {
        startDeferredServices: () => void started.push('services'),
      },
      isTvDevice,
      closePages: () => void started.push('pages closed'),
    },
    clock,
  )
  const settle = () => clock.advanceSettled(200)
  return {
    gate,
    clock,
    preferences,
    tell: (user: User | null) => tell(user),
    account,
    hasUsableStoredProvider,
    imports,
    started,
    settle,
  }
}

test('lets a returning user straight in, and starts over with the next user', async () => {
  const { gate, tell, settle, account, started, preferences } = await openGate({ user: vera })
  expect(gate.stage).toBe('checking')
  await settle()
  expect(gate.stage).toBe('app')
  expect(account.syncResponsibleUseToCloud).toHaveBeenCalledWith(vera.email, vera.uid)

  tell(null)
  expect(gate.stage).toBe('signIn')
  expect(started).toEqual(['pages closed'])
  // Users sign out in the settings, but the next session shouldn't start there.
  expect(preferences.get('main_shell_last_tab_index')).toBeUndefined()
  tell(leo)
  await settle()
  expect(gate).toMatchObject({ stage: 'declaration', acceptedVersion: 0 })
  gate.onDeclarationAccepted('vera')
  expect(gate.stage).toBe('declaration')
  gate.onDeclarationAccepted('leo')
  expect(gate.stage).toBe('app')
})

test('stays at the sign-in if the user signs out during the checks', async () => {
  const { gate, tell, settle, account } = await openGate()
  tell(vera)
  tell(null)
  await settle()
  expect(gate.stage).toBe('signIn')
  expect(account.importWebCreatedProviders).not.toHaveBeenCalled()
})

test('keeps the screen when the same user is reported again', async () => {
  const { gate, tell, settle, account } = await openGate({ user: vera })
  await settle()
  tell({ ...vera })
  expect(gate.stage).toBe('app')
  await settle()
  expect(account.isResponsibleUseAccepted).toHaveBeenCalledTimes(1)
})

test('shows the declaration as an update if an older one was accepted', async () => {
  const { gate, settle } = await openGate({ user: vera, accepted: 2 })
  await settle()
  expect(gate).toMatchObject({ stage: 'declaration', acceptedVersion: 2 })
})

test('sets up the first list if there is none, but looks twice', async () => {
  const { gate, settle } = await openGate({ user: vera, lists: false })
  await settle()
  expect(gate.stage).toBe('firstList')

  const second = await openGate({ user: null })
  second.hasUsableStoredProvider.mockResolvedValueOnce(false)
  second.tell(vera)
  await second.settle()
  expect(second.gate.stage).toBe('app')
})

test('lets the user continue when checks fail', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { gate, settle, account, hasUsableStoredProvider, tell } = await openGate()
  account.isResponsibleUseAccepted.mockRejectedValue(new Error('gone'))
  account.importWebCreatedProviders.mockRejectedValue(new Error('gone'))
  hasUsableStoredProvider.mockRejectedValue(new Error('gone'))
  tell(vera)
  await settle()
  expect(gate.stage).toBe('declaration')
})

test('immediately shows lists created on the web', async () => {
  const { settle, account, started, tell } = await openGate()
  account.importWebCreatedProviders.mockResolvedValue(1)
  tell(vera)
  await settle()
  expect(started).toEqual(['catalog'])
})

test('opens the player when a first list created on the web arrives after an outage', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { gate, clock, settle, account, hasUsableStoredProvider } = await openGate({
    user: vera,
    lists: false,
  })
  account.importWebCreatedProviders.mockRejectedValueOnce(new Error('unavailable'))
  await settle()
  expect(gate.stage).toBe('firstList')
  account.importWebCreatedProviders.mockImplementation(async () => {
    hasUsableStoredProvider.mockResolvedValue(true)
    return 1
  })
  await clock.advanceSettled(30_000)
  expect(gate.stage).toBe('app')
})

test('loads the catalog of a TV after the sign-in, and after any running import', async () => {
  const idle = await openGate({ user: vera, isTvDevice: true })
  await idle.settle()
  expect(idle.started).toEqual(['catalog', 'services'])

  const refreshing = await openGate({ isTvDevice: true })
  runInAction(() => (refreshing.imports.isSilentRefreshing = true))
  refreshing.tell(vera)
  await refreshing.settle()
  expect(refreshing.started).toEqual([])
  runInAction(() => (refreshing.imports.isSilentRefreshing = false))
  expect(refreshing.started).toEqual(['catalog', 'services'])

  const importing = await openGate({ isTvDevice: true })
  runInAction(() => (importing.imports.isImporting = true))
  importing.tell(vera)
  await importing.settle()
  expect(importing.started).toEqual([])
  runInAction(() => (importing.imports.isImporting = false))
  expect(importing.started).toEqual(['services'])
})

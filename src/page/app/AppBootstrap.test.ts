/*
 * Runs the real `AppBootstrap` against a fake device, a fake `startApp` and a clock that moves
 * only when a test advances it. Each test makes one device call hang, fail or answer differently,
 * then checks the stage, the message and whether the recovery was attempted. A shared log records
 * stages, messages, the notice and the background start in the order in which they happen.
 */
import { autorun } from 'mobx'
import { beforeEach, expect, test, vi } from 'vitest'
import type { User } from '../../core/account/user'
import { ManualClock } from '../../core/clock'
import { NewerStoreError } from '../../core/newerStore'
import type { DeviceApi } from '../../device/api'
import { SetupGateState } from '../sources/SetupGateState'
import { appLanguage, deviceLocale } from '../window/language'
import { AppBootstrap, type StartedApp } from './AppBootstrap'

beforeEach(() => void vi.spyOn(console, 'info').mockImplementation(() => {}))

/**
 * Stands for a device that hangs: such a promise never settles, so only a time limit can end the
 * wait for it.
 */
const never = () => new Promise<never>(() => {})

/** A player before its start, on a device whose answers a test can replace. */
function playerToStart() {
  const clock = new ManualClock()
  const device = {
    preferences: {
      all: vi.fn(async () => ({ app_color_preset_v1: 'sapphireNight' })),
      subscribe: async () => ({ [Symbol.dispose]() {} }),
    },
    profile: vi.fn(async () => ({ isTvDevice: false, chosenLocale: 'es-MX' })),
    onUserChange: vi.fn(async (tell: (user: User | null) => void) => {
      tell(null)
      return { [Symbol.dispose]() {} }
    }),
    init: vi.fn(async (_onLocked: () => void) => ({ databaseWasReset: false })),
    recoverFromInitTimeout: vi.fn(async () => {}),
    hasUsableProvider: vi.fn(async () => true),
  }
  const log: string[] = []
  // Created out here rather than in `startApp`, so that a test can see whether start-up marked the
  // first list as set up.
  const setupGate = new SetupGateState(device.hasUsableProvider)
  const { preferences, profile, onUserChange, init, recoverFromInitTimeout, hasUsableProvider } = device
  const bootstrap = new AppBootstrap(
    {
      platform: { preferences, profile },
      account: { onUserChange, hasGoogleSignIn: async () => false },
      database: { init, recoverFromInitTimeout },
      data: { hasUsableProvider, takeBackNewLists: async () => {} },
    } as unknown as DeviceApi,
    {
      startApp: () =>
        ({
          objects: { setupGate },
          background: { start: () => log.push('background') },
        }) as unknown as StartedApp,
      showDatabaseResetNotice: () => log.push('notice'),
      paint: () => {},
      clock,
    },
  )
  // Logs the current stage at once, which is why logs begin with 'loading'. A message takes the
  // place of the stage while there is one, and a failure adds a single entry because both change
  // in one action.
  autorun(() => log.push(bootstrap.errorMessage ?? bootstrap.stage))
  return { bootstrap, device, log, setupGate, clock }
}

test('shows the sign-in before the store is open, then starts everything else, once', async () => {
  const { bootstrap, device, log, setupGate } = playerToStart()
  // The second call finds the first still running and returns at once. The one on the next line
  // returns because the stage is already 'fullyReady'.
  await Promise.all([bootstrap.runAppBootstrap(), bootstrap.runAppBootstrap()])
  await bootstrap.runAppBootstrap()
  expect(log).toEqual(['loading', 'loginReady', 'fullyReady', 'background'])
  expect([bootstrap.colorPreset.preset, setupGate.hasProvider]).toEqual(['sapphireNight', true])
  expect([appLanguage(), deviceLocale()]).toEqual(['es', 'es-MX'])
  expect(device.init).toHaveBeenCalledTimes(1)
})

test.each([
  ['the preferences', 5, 'all'],
  ['the account', 12, 'onUserChange'],
  ['the store', 90, 'init'],
] as const)('gives up on %s after %i s, and can then be retried', async (_, seconds, step) => {
  const { bootstrap, device, log, clock } = playerToStart()
  // Puts `all` beside the other mocks, so that `step` can pick any of the three by name.
  const slow = { ...device, all: device.preferences.all }[step]
  // Hangs only once, so the retry below gets the normal answer.
  slow.mockImplementationOnce(never)
  const started = bootstrap.runAppBootstrap()
  // Stops one millisecond short of the limit, to show that the next one triggers the timeout.
  await clock.advanceSettled(seconds * 1000 - 1)
  expect(device.recoverFromInitTimeout).not.toHaveBeenCalled()
  await clock.advanceSettled(1)
  await started
  expect(device.recoverFromInitTimeout).toHaveBeenCalledTimes(1)
  expect(log.at(-1)).toBe('Tiempo de espera agotado / Timed out starting services.')

  await bootstrap.runAppBootstrap()
  expect([bootstrap.stage, bootstrap.errorMessage]).toEqual(['fullyReady', undefined])
})

test('waits for as long as another program has locked the store', async () => {
  const { bootstrap, device, clock } = playerToStart()
  let open = (_: { databaseWasReset: boolean }) => {}
  let tellLocked = () => {}
  device.init.mockImplementationOnce(onLocked => {
    tellLocked = onLocked
    return new Promise(resolve => {
      open = resolve
    })
  })
  const started = bootstrap.runAppBootstrap()
  // Five minutes exceed the limit of 90 s three times, at 90, 180 and 270 s. Each time the lock
  // has been reported since the previous limit began, so the wait starts again. A single period
  // without a report would end in a timeout.
  for (let minute = 0; minute < 5; minute++) {
    await clock.advanceSettled(60_000)
    tellLocked()
  }
  expect([bootstrap.stage, bootstrap.isStoreLocked]).toEqual(['loginReady', true])
  open({ databaseWasReset: false })
  await started
  expect([bootstrap.stage, bootstrap.isStoreLocked]).toEqual(['fullyReady', false])
  expect(device.recoverFromInitTimeout).not.toHaveBeenCalled()
})

test('shows the timeout message even if the device hangs completely', async () => {
  const { bootstrap, device, clock } = playerToStart()
  device.init.mockImplementation(never)
  device.recoverFromInitTimeout.mockImplementation(never)
  // Not awaited, since it can't finish until the clock moves on the next line. The 95 s are 90 for
  // the database and 5 for the recovery, which hangs too.
  void bootstrap.runAppBootstrap()
  await clock.advanceSettled(95_000)
  expect(bootstrap.errorMessage).toMatch(/^Tiempo de espera/)
})

test.each([
  [new Error('disk I/O error'), /^Error al iniciar/],
  [new NewerStoreError(), /^Tus datos son de una versión más nueva/],
])('reports a store that fails with "%s", without attempting a recovery', async (error, message) => {
  const { bootstrap, device } = playerToStart()
  vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  device.init.mockRejectedValueOnce(error)
  await bootstrap.runAppBootstrap()
  // The sign-in may already have been reached, as it doesn't wait for the store, but a failure
  // sets the stage back to 'loading' so that the message can be shown.
  expect(bootstrap.stage).toBe('loading')
  expect(bootstrap.errorMessage).toMatch(message)
  expect(device.recoverFromInitTimeout).not.toHaveBeenCalled()
})

test('reports a store that was replaced by an empty one, and treats a slow answer about lists as none', async () => {
  const { bootstrap, device, log, setupGate, clock } = playerToStart()
  device.init.mockResolvedValueOnce({ databaseWasReset: true })
  device.hasUsableProvider.mockImplementation(never)
  void bootstrap.runAppBootstrap()
  // Exactly the limit for the question about lists. Its timeout counts as "no list" instead of
  // failing the start, so `completeFirstListSetup` isn't called.
  await clock.advanceSettled(10_000)
  expect(log.slice(-3)).toEqual(['fullyReady', 'notice', 'background'])
  expect(setupGate.hasProvider).toBe(false)
})

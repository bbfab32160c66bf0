import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { type Clock, systemClock, TimeoutError, withTimeout } from '../../core/clock'
import { log } from '../../core/log'
import { isNewerStoreError } from '../../core/newerStore'
import type { DatabaseStart, DeviceApi } from '../../device/api'
import { CurrentUser } from '../account/CurrentUser'
import type { AppObjects } from '../window/AppObjects'
import { LocaleController } from '../window/language'
import { windowLayout } from '../window/layout'
import { DevicePreferences } from '../window/platform/DevicePreferences'
import { ColorPresetController } from '../window/theme/ColorPresetController'
import type { Palette } from '../window/theme/presets'
import type { BackgroundStart } from './BackgroundStart'
import type { SessionGate } from './SessionGate'

/** How far start-up has come: nothing can be shown yet, the sign-in can be shown, or everything is ready. */
export type BootPhase = 'loading' | 'loginReady' | 'fullyReady'

const lookLimitMs = 5_000
const accountLimitMs = 12_000
const databaseLimitMs = 90_000
const providerLimitMs = 10_000
const recoveryLimitMs = 5_000

/** The objects that `startApp` creates once the database is open. */
export interface StartedApp {
  objects: AppObjects
  gate: SessionGate
  background: BackgroundStart
}

export interface BootstrapOptions {
  startApp(bootstrap: AppBootstrap): StartedApp
  showDatabaseResetNotice(): void
  paint?: (palette: Palette) => void
  clock?: Clock
}

/** Takes the player from its launch to the point where the session gate takes over. */
export class AppBootstrap {
  stage: BootPhase = 'loading'
  errorMessage: string | undefined = undefined
  /** True while start-up waits for another program that has locked the database. */
  isStoreLocked = false
  /** Undefined until start-up has finished. */
  app: StartedApp | undefined = undefined
  readonly preferences: DevicePreferences
  readonly colorPreset: ColorPresetController
  readonly locale: LocaleController
  readonly currentUser: CurrentUser
  #bootstrapping = false
  readonly #options: BootstrapOptions
  readonly #clock: Clock

  constructor(
    readonly device: DeviceApi,
    options: BootstrapOptions,
  ) {
    this.#options = options
    this.#clock = options.clock ?? systemClock
    this.preferences = new DevicePreferences(device.platform.preferences)
    this.colorPreset = new ColorPresetController(this.preferences, options.paint)
    this.locale = new LocaleController(this.preferences)
    this.currentUser = new CurrentUser(device.account)
    makeAutoObservable(
      this,
      {
        device: false,
        preferences: false,
        colorPreset: false,
        locale: false,
        currentUser: false,
        app: observableRef,
      },
      { autoBind: true },
    )
  }

  /** Starts the player, or retries a failed start. Does nothing while a start is running or once one has succeeded. */
  async runAppBootstrap() {
    if (this.#bootstrapping || this.stage === 'fullyReady') return
    this.#bootstrapping = true
    this.errorMessage = undefined
    try {
      await this.prepare()
    } catch (error) {
      await this.fail(error)
    } finally {
      this.#bootstrapping = false
    }
  }

  private async prepare() {
    // Everything here runs in parallel, so start-up only takes as long as the slowest step.
    const store = this.openStore()
    // Prevents an unhandled rejection. A failure is reported where `store` is awaited below.
    store.catch(() => {})
    await Promise.all([
      this.limited(lookLimitMs, this.loadLook()),
      this.askProfile(),
      this.limited(accountLimitMs, this.currentUser.load()),
    ])
    this.enter('loginReady')

    const { databaseWasReset, hasProvider } = await store
    const app = this.#options.startApp(this)
    if (hasProvider) app.objects.setupGate.completeFirstListSetup()
    runInAction(() => (this.app = app))
    this.enter('fullyReady')

    if (databaseWasReset) this.#options.showDatabaseResetNotice()
    app.background.start()
  }

  private async openStore() {
    log.info('[AppBootstrap] local database: opening')
    const { databaseWasReset } = await this.openDatabase()
    log.info('[AppBootstrap] local database: open')
    await this.device.data.takeBackNewLists().catch(error => log.warn('[AppBootstrap] new lists:', error))
    return { databaseWasReset, hasProvider: await this.hasUsableStoredProvider() }
  }

  /** Opens the database within a generous time limit, which doesn't apply while another program has it locked. */
  private async openDatabase(): Promise<DatabaseStart> {
    let heardOfLock = false
    const opened = this.device.database.init(() => {
      heardOfLock = true
      runInAction(() => (this.isStoreLocked = true))
    })
    try {
      for (;;) {
        const answer = await this.limited(databaseLimitMs, opened).catch(error => {
          if (!(error instanceof TimeoutError && heardOfLock)) throw error
        })
        if (answer) return answer
        heardOfLock = false
      }
    } finally {
      runInAction(() => (this.isStoreLocked = false))
    }
  }

  private async fail(error: unknown) {
    const isTimeout = error instanceof TimeoutError
    if (!isTimeout) log.error('[AppBootstrap] init error:', error)
    try {
      // Has a time limit, because a device that hangs wouldn't answer this call either.
      if (isTimeout) await this.limited(recoveryLimitMs, this.device.database.recoverFromInitTimeout())
    } catch (recoveryError) {
      log.error('[AppBootstrap] recovery:', recoveryError)
    }
    runInAction(() => {
      this.errorMessage = messageOf(error)
      this.stage = 'loading'
    })
  }

  private async loadLook() {
    await this.preferences.load()
    this.locale.load()
    await this.colorPreset.load()
  }

  /** Asks the device whether it is a TV, and for its language. If that fails, the device isn't treated as a TV. */
  private async askProfile() {
    try {
      const { isTvDevice, chosenLocale } = await this.device.platform.profile()
      windowLayout.setTvDevice(isTvDevice)
      this.locale.setDeviceLocale(chosenLocale)
    } catch (error) {
      log.warn('[AppBootstrap] device profile:', error)
    }
  }

  private hasUsableStoredProvider(): Promise<boolean> {
    return this.limited(providerLimitMs, this.device.data.hasUsableProvider()).catch(error => {
      if (error instanceof TimeoutError) return false
      throw error
    })
  }

  private enter(stage: BootPhase) {
    this.stage = stage
  }

  private limited<T>(limitMs: number, work: Promise<T>): Promise<T> {
    return withTimeout(this.#clock, limitMs, work)
  }
}

/** Error message in both languages, because the chosen one may not be known yet. */
function messageOf(error: unknown) {
  if (error instanceof TimeoutError) return 'Tiempo de espera agotado / Timed out starting services.'
  if (isNewerStoreError(error))
    return 'Tus datos son de una versión más nueva de Telvane: actualiza esta. / Your data are from a newer version of Telvane: update this one.'
  return 'Error al iniciar / Error starting the app. Retry.'
}

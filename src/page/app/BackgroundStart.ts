import { when } from 'mobx'
import { log } from '../../core/log'
import { flagPreference } from '../../core/preferences'
import type { AppObjects } from '../window/AppObjects'

/** Services started in the background while the first screens are shown. */
export interface LateServices {
  startWatchProgressSync(): Promise<void>
  ensureEngineReady(): Promise<void>
}

const personalResetKey = 'telvane.dev_reset_personal_library_state_once.v1'

/** Starts background work while the first screens are shown. Nothing waits for it, and failures are only logged. */
export class BackgroundStart {
  readonly #objects: AppObjects
  readonly #isTvDevice: boolean
  readonly #services: LateServices
  readonly #started = new Set<string>()

  constructor(objects: AppObjects, isTvDevice: boolean, services: LateServices) {
    this.#objects = objects
    this.#isTvDevice = isTvDevice
    this.#services = services
  }

  start() {
    const { catalog, currentUser, device } = this.#objects
    void runStartupStep('DatabaseMigrations', () => device.data.runDatabaseMigrations())
    // A TV without a user has nothing to show yet: after the sign-in, the session gate loads the catalog and starts the
    // services.
    if (this.#isTvDevice && !currentUser.user) {
      log.info('[AppBootstrap] TV without a user: the catalog waits for the sign-in')
    } else {
      void runStartupStep('CatalogState', () => catalog.listsChanged())
      this.startDeferredServices()
    }
    void this.#resetPersonalLibraryOnce()
  }

  /** Starts each service once. Services that failed are retried on the next call. */
  startDeferredServices() {
    void this.#startOnce('WatchProgressSyncService', () => this.#services.startWatchProgressSync())
    void this.#startOnce('PlaybackEngineBootstrap', async () => {
      await when(() => !this.#objects.imports.isImporting)
      await this.#services.ensureEngineReady()
    })
  }

  async #startOnce(tag: string, start: () => Promise<void>) {
    if (this.#started.has(tag)) return
    this.#started.add(tag)
    try {
      await this.#objects.catalog.initialSyncDone
      await start()
    } catch (error) {
      this.#started.delete(tag)
      log.warn(`[${tag}] deferred init failed:`, error)
    }
  }

  /**
   * Clears favourites, watched marks and history once, because those of early versions no longer match any item. The
   * preference is set before the reset: if the reset fails, it must not run at a later start and delete newer marks.
   * The database has its own flag, because the preferences can get lost.
   */
  async #resetPersonalLibraryOnce() {
    const { catalog, preferences } = this.#objects
    try {
      const wasDone = flagPreference(preferences, personalResetKey) === true
      await preferences.set(personalResetKey, true)
      await catalog.resetPersonalLibraryState(wasDone)
    } catch (error) {
      log.warn('[AppBootstrap] dev reset failed:', error)
    }
  }
}

async function runStartupStep(name: string, step: () => Promise<unknown>) {
  try {
    await step()
  } catch (error) {
    log.warn(`[AppBootstrap] ${name} init failed:`, error)
  }
}

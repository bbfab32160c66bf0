import { makeAutoObservable, runInAction } from 'mobx'
import { log } from '../../core/log'

/** Whether the user has a list to watch, or wants to look around without one. */
export class SetupGateState {
  hasProvider = false
  exploreWithoutList = false
  readonly #hasUsableStoredProvider: () => Promise<boolean>

  constructor(hasUsableStoredProvider: () => Promise<boolean>) {
    this.#hasUsableStoredProvider = hasUsableStoredProvider
    makeAutoObservable(this, {}, { autoBind: true })
  }

  completeFirstListSetup() {
    this.hasProvider = true
  }

  enterWithoutList() {
    this.exploreWithoutList = true
  }

  /** Called when a user signs out, so that the next one is asked for a list again. */
  resetSessionFlags() {
    this.hasProvider = false
    this.exploreWithoutList = false
  }

  /**
   * Checks again whether the user has a list. Does nothing during an import, when its list may appear and disappear.
   */
  async refreshHasProvider(isImporting: () => boolean) {
    if (isImporting()) return
    try {
      const hasProvider = await this.#hasUsableStoredProvider()
      if (!isImporting()) runInAction(() => (this.hasProvider = hasProvider))
    } catch (error) {
      // A failed check must not throw the user out of the app.
      log.warn('[AuthWrapper] hasUsableStoredProvider:', error)
    }
  }
}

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

  /** The next user begins with the question for a list again. */
  resetSessionFlags() {
    this.hasProvider = false
    this.exploreWithoutList = false
  }

  /** While an import runs its list may come and go: then the answer stays. */
  async refreshHasProvider(isImporting: () => boolean) {
    if (isImporting()) return
    try {
      const hasProvider = await this.#hasUsableStoredProvider()
      if (!isImporting()) runInAction(() => (this.hasProvider = hasProvider))
    } catch (error) {
      // An answer that can't be had must not lead out of the app.
      log.warn('[AuthWrapper] hasUsableStoredProvider:', error)
    }
  }
}

import type { Accounts } from '../../platform/accounts'
import { startThread } from '../../platform/remote'
import type { GuideApi } from './api'
import type { GuideOptions } from './GuideService'
import type { GuideThread } from './thread'

/** Owns the guide's thread, which starts on the first request, and restarts on the next one if it ever dies. */
export class GuideHost {
  readonly #options: GuideOptions
  readonly #accounts: Accounts
  #thread?: ReturnType<typeof startThread<GuideThread>>

  constructor(options: GuideOptions, accounts: Accounts) {
    this.#options = options
    this.#accounts = accounts
  }

  get guide(): GuideApi {
    this.#thread ??= this.#start()
    return this.#thread.service.guide
  }

  #start() {
    const thread = startThread<GuideThread>('guide', {
      data: this.#options,
      onExit: () => {
        if (this.#thread === thread) this.#thread = undefined
      },
    })
    // If the thread has died, the requests to it fail anyway.
    Promise.resolve(thread.service.takeAccounts(this.#accounts)).catch(() => {})
    return thread
  }

  async stop() {
    await this.#thread?.stop()
  }
}

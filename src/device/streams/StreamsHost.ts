import { RpcTarget } from 'capnweb'
import type { Accounts } from '../platform/accounts'
import { startThread } from '../platform/remote'
import type { FilmRelay, RelayedFilm } from './api'
import type { StreamsThread } from './StreamsThread'

/** Keeps the thread through which films come; should it ever die, the next film starts another. */
export class StreamsHost extends RpcTarget implements FilmRelay {
  readonly #accounts: Accounts
  #thread?: ReturnType<typeof startThread<StreamsThread>>

  constructor(accounts: Accounts) {
    super()
    this.#accounts = accounts
  }

  /** Ahead of the first film, which would have to wait for it. */
  start() {
    this.#thread ??= this.#newThread()
    return this.#thread
  }

  openFilm(url: string): Promise<RelayedFilm> {
    return this.start().service.openFilm(String(url))
  }

  async stop() {
    await this.#thread?.stop()
  }

  #newThread() {
    const thread = startThread<StreamsThread>('streams', {
      onExit: () => {
        if (this.#thread === thread) this.#thread = undefined
      },
    })
    // Should the thread die, its films break off, and that is all.
    Promise.resolve(thread.service.takeAccounts(this.#accounts)).catch(() => {})
    return thread
  }
}

import { RpcTarget } from 'capnweb'
import type { OfflineSession } from '../downloads/api'
import type { Accounts } from '../platform/accounts'
import { startThread } from '../platform/remote'
import type { FilmRelay, RelayedFilm, Watched } from './api'
import type { StreamsThread } from './StreamsThread'

/**
 * The parts of the downloads service that are needed here: opening downloaded films, and pausing downloads while the
 * user watches a stream from the same account.
 */
interface Downloads {
  openKeptFilm(url: string): Promise<OfflineSession | undefined>
  giveWayTo(url: string): Promise<Disposable>
}

/** Owns the thread that relays films. If it dies, the next film starts another. */
export class StreamsHost extends RpcTarget implements FilmRelay {
  readonly #accounts: Accounts
  readonly #downloads: Downloads
  #thread?: ReturnType<typeof startThread<StreamsThread>>

  constructor(accounts: Accounts, downloads: Downloads) {
    super()
    this.#accounts = accounts
    this.#downloads = downloads
  }

  /** Starts the thread in advance, so that the first film needn't wait for it. */
  start() {
    this.#thread ??= this.#newThread()
    return this.#thread
  }

  async openFilm(url: string): Promise<RelayedFilm> {
    const address = String(url)
    const kept = await this.#downloads.openKeptFilm(address).catch(() => undefined)
    if (kept) return new KeptFilmRelay(kept)
    const way = await this.#downloads.giveWayTo(address)
    try {
      return new WatchedFilm(way, await this.start().service.openFilm(address))
    } catch (error) {
      way[Symbol.dispose]()
      throw error
    }
  }

  async openChannel(url: string): Promise<Watched> {
    return new WatchedStream(await this.#downloads.giveWayTo(String(url)))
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
    // Ignores a failure, because this call only fails if the thread dies, which stops its films anyway.
    Promise.resolve(thread.service.takeAccounts(this.#accounts)).catch(() => {})
    return thread
  }
}

/**
 * A stream that is being watched. Downloads from its account are paused until it is closed, or until the player that
 * held it is gone.
 */
class WatchedStream extends RpcTarget implements Watched {
  readonly #way: Disposable
  #isOpen = true

  constructor(way: Disposable) {
    super()
    this.#way = way
  }

  async close() {
    if (this.#isOpen) this.#way[Symbol.dispose]()
    this.#isOpen = false
  }

  [Symbol.dispose]() {
    void this.close()
  }
}

class WatchedFilm extends WatchedStream implements RelayedFilm {
  readonly #film: RelayedFilm

  constructor(way: Disposable, film: RelayedFilm) {
    super(way)
    this.#film = film
  }

  address() {
    return this.#film.address()
  }

  override async close() {
    await this.#film.close().catch(() => {})
    await super.close()
  }
}

/** Plays a film kept on this device, without its provider. */
class KeptFilmRelay extends RpcTarget implements RelayedFilm {
  readonly #session: OfflineSession

  constructor(session: OfflineSession) {
    super()
    this.#session = session
  }

  address() {
    return this.#session.playUrl()
  }

  async close() {
    this.#session[Symbol.dispose]()
  }

  [Symbol.dispose]() {
    void this.close()
  }
}

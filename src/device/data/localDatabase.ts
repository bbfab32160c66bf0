/*
 * Runs the database in a thread of its own and hands out its service once the store is open.
 * `init` and `open` share one pending opening, which goes through `openWithRecovery` with an
 * engine that starts a new thread for each attempt, and leaves the result in `#store`, where the
 * getters find it. If the thread ends while its store is still in `#store`, the store is opened
 * again; `close` and `recoverFromInitTimeout` clear that field first, so no restart follows.
 */
import { RpcTarget } from 'capnweb'
import { type Clock, systemClock } from '../../core/clock'
import { AccountStore } from '../platform/accounts'
import type { Directories } from '../platform/directories'
import { Listeners, startThread } from '../platform/remote'
import type { Secrets } from '../platform/secrets'
import type { DataApi, DatabaseApi, DatabaseStart } from './api'
import type { StoreOptions } from './connection'
import type { DatabaseThread } from './database'
import { log } from './log'
import { openWithRecovery, type StoreEngine } from './openSequence'
import { DatabaseNotInitialised, StoreTimeout } from './storeErrors'

export interface LocalDatabaseOptions {
  directories: Directories
  isTvDevice: boolean
  secrets: Secrets
  clock?: Clock
}

interface RunningStore {
  options: Omit<StoreOptions, 'clock'>
  data: DataApi
  close(): Promise<void>
  /** Resolves when its thread has ended, for whatever reason. */
  ended: Promise<void>
}

interface OpeningUnderWay {
  result: Promise<void>
  cancel: AbortController
}

/** Owns the database thread: starts it, restarts it if it fails, and provides its service. */
export class LocalDatabase extends RpcTarget implements DatabaseApi {
  readonly #options: LocalDatabaseOptions
  #store?: RunningStore
  #opening?: OpeningUnderWay
  /**
   * Set when an opening had to start without the earlier data, and kept until an `init` has
   * reported it, even if `open` or a restart did the opening.
   */
  #isResetUntold = false
  readonly #lockListeners = new Listeners<void>()

  constructor(options: LocalDatabaseOptions) {
    super()
    this.#options = options
  }

  /** All stored data. Throws while the store isn't open. */
  get data(): DataApi {
    return this.#opened.data
  }

  /** Other threads use these to open their own connection. */
  get storeOptions() {
    return this.#opened.options
  }

  get #opened(): RunningStore {
    if (!this.#store) throw new DatabaseNotInitialised()
    return this.#store
  }

  async init(onLocked?: () => void): Promise<DatabaseStart> {
    const told = onLocked && this.#lockListeners.add(onLocked)
    await this.open().finally(() => told?.[Symbol.dispose]())
    // Read and cleared without an `await` in between, so of several waiting `init` calls just one
    // reports the loss.
    const databaseWasReset = this.#isResetUntold
    this.#isResetUntold = false
    return { databaseWasReset }
  }

  /**
   * Opens the store before a window needs it. Unlike `init`, doesn't report whether the stored data was lost: the next
   * `init` does.
   */
  async open() {
    if (this.#store) return
    this.#opening ??= this.#startOpening()
    await this.#opening.result
  }

  /**
   * Calls still waiting for the opening are rejected with this error, and the next `init` starts
   * from the beginning.
   */
  async recoverFromInitTimeout() {
    const advice = 'cierra la app por completo y vuelve a abrir'
    await this.#end(new StoreTimeout(`La base de datos no respondió al arrancar: ${advice}`))
  }

  async close() {
    await this.#end(new Error('The player is closing.'))
  }

  /** Cancels a pending opening with this reason, and closes the store, so that it can be opened again. */
  async #end(reason: Error) {
    this.#opening?.cancel.abort(reason)
    // An opening that had passed its last abort check still sets `#store`, so the field is read
    // after it has settled.
    await this.#opening?.result.catch(() => {})
    const store = this.#store
    // Cleared before closing: otherwise `#reopenAfterLoss` would take the end of the thread for a
    // failure and restart it.
    this.#store = undefined
    await store?.close()
  }

  #startOpening(): OpeningUnderWay {
    const cancel = new AbortController()
    const opening = { cancel, result: this.#openStore(cancel.signal) }
    const forget = () => {
      if (this.#opening === opening) this.#opening = undefined
    }
    // Registered before any caller waits for `result`, so after a failure a caller can call `open`
    // again at once and gets a new opening.
    opening.result.then(forget, forget)
    return opening
  }

  async #openStore(signal: AbortSignal) {
    const { directories, isTvDevice, secrets, clock = systemClock } = this.#options
    const engine = threadEngine(this.#options)
    const { store, lost } = await openWithRecovery({
      engine,
      directories,
      isTvDevice,
      clock,
      signal,
      onLocked: () => this.#lockListeners.emit(),
    })
    // The abort may come after the last check in `openWithRecovery`; without this, a store nobody
    // waits for would keep its thread running.
    if (signal.aborted) {
      await store.close()
      throw signal.reason
    }
    this.#store = store
    store.ended.then(() => this.#reopenAfterLoss(store))
    if (!lost) return
    this.#isResetUntold = true
    await new AccountStore(secrets)
      .leaveStore(lost === 'broken')
      .catch(error => log(`the accounts of the lost store could not be removed: ${error}`))
  }

  #reopenAfterLoss(store: RunningStore) {
    if (this.#store !== store) return
    this.#store = undefined
    log('the database thread ended unexpectedly, restarting it')
    this.open().catch(error => log(`the store could not be reopened: ${error}`))
  }
}

function threadEngine({ directories, isTvDevice, secrets }: LocalDatabaseOptions): StoreEngine<RunningStore> {
  return {
    async open(file, maxSizeMiB, signal) {
      const thread = startThread<DatabaseThread>('database', { isTvDevice })
      // Listens from the start, so that an exit during the opening isn't missed.
      const ended = new Promise<void>(resolve => thread.worker.once('exit', () => resolve()))
      const stop = () => void thread.stop()
      signal.addEventListener('abort', stop)
      try {
        const options = { file, maxSizeMiB, isTvDevice, documents: directories.documents }
        const data = (await thread.service.open(options, secrets)) as DataApi
        const close = async () => {
          // An error here, for example because the thread has already ended, must not keep `stop`
          // from being called.
          await thread.service.close().catch(() => {})
          await thread.stop()
        }
        return { options, data, close, ended }
      } catch (error) {
        // The next attempt starts its own thread, so this one must not stay behind with the file
        // open.
        stop()
        throw error
      } finally {
        // Once the store is open, a later abort must not stop the thread directly: `close` lets
        // the service finish first.
        signal.removeEventListener('abort', stop)
      }
    },
    query: store => store.data.getAllProviders(),
    close: store => store.close(),
  }
}

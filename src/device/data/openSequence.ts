import { existsSync, statSync } from 'node:fs'
import { mkdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { type Clock, sleep } from '../../core/clock'
import type { Directories } from '../platform/directories'
import { log } from './log'
import {
  isCorruptStoreError,
  isOutOfMemoryError,
  isRetriableOpenError,
  isTimeoutError,
  isTryAgainError,
  StoreTimeout,
} from './storeErrors'

export const dataFileName = 'telvane.db'
const oldFileName = 'telvane-old.db'
/** Suffixes of the store's files. The journal is part of the store and always moves with it. */
const storeParts = ['', '-wal', '-shm']

/** TV devices are slow, have little memory and only one place for their data. */
const tvSettings = {
  // Enough for two of the largest lists.
  sizeMiB: 384,
  smallerSizesMiB: [128],
  resetSizeMiB: 384,
  openTimeoutMs: 30_000,
  attempts: 3,
  pauseAfterHangMs: 800,
  pauseBeforeResetMs: 1200,
  queryTries: 6,
}
const phoneSettings: typeof tvSettings = {
  sizeMiB: 1024,
  smallerSizesMiB: [768, 512, 256],
  resetSizeMiB: 512,
  openTimeoutMs: 25_000,
  attempts: 2,
  pauseAfterHangMs: 1500,
  pauseBeforeResetMs: 500,
  queryTries: 12,
}

const pauseWhileLockedMs = 1000

/** The parts of the database engine needed to open the store. Their errors have a `code`, such as "SQLITE_BUSY". */
export interface StoreEngine<Store> {
  /** Stops opening when the signal is aborted. */
  open(file: string, maxSizeMiB: number, signal: AbortSignal): Promise<Store>
  /** Checks that the store answers. */
  query(store: Store): Promise<unknown>
  close(store: Store): Promise<unknown>
}

export interface OpenSituation<Store> {
  engine: StoreEngine<Store>
  directories: Directories
  isTvDevice: boolean
  clock: Clock
  /** Called repeatedly while another program has locked the store. */
  onLocked?(): void
  /** Aborted if the window gives up waiting for the store, or if the player closes. */
  signal: AbortSignal
}

/** Why earlier data is missing: the store was `broken` and has been set aside, or its file had been `emptied`. */
export type LostStore = 'broken' | 'emptied'

/**
 * Opens the store, retrying if that may help. Only a broken store is replaced by an empty one, and the broken one is
 * kept under another name. Other errors don't mean that the data is lost: the disk may respond again in a minute. If
 * the store is locked, this waits.
 */
export async function openWithRecovery<Store>(
  situation: OpenSituation<Store>,
): Promise<{ store: Store; lost?: LostStore }> {
  const folders = await candidateFolders(situation.directories, situation.isTvDevice)
  const opening = new Opening(situation)
  const sizes = folders.map(sizeOfStore)
  const lost = sizes.includes(0) ? 'emptied' : undefined
  let lastError: unknown
  for (const folder of folders) {
    const outcome = await opening.tryFolder(folder)
    if ('store' in outcome) return { store: outcome.store, lost }
    lastError = outcome.error
  }
  const usedFolder = folders.find((_, at) => sizes[at])
  if (usedFolder && isCorruptStoreError(lastError)) {
    return { store: await opening.replaceStore(usedFolder), lost: 'broken' }
  }
  const mayHelp = [isRetriableOpenError, isTimeoutError].some(test => test(lastError))
  if (usedFolder || !mayHelp) throw lastError
  return { store: await opening.openEmpty(folders), lost }
}

/** The folder that already contains a store; otherwise all folders where one could be created. */
async function candidateFolders({ support, documents, temporary }: Directories, isTvDevice: boolean) {
  if (isTvDevice) return [support]
  const fallback = join(temporary, 'local_db')
  const all = [support, documents, fallback]
  const used =
    all.find(folder => sizeOfStore(folder)) ?? all.find(folder => existsSync(join(folder, dataFileName)))
  if (used) return [used]
  await mkdir(fallback, { recursive: true }).catch(() => all.pop())
  return all
}

/**
 * Size of the store's file, undefined if there is none. Size 0 means that a store lost its content: new ones are never
 * empty.
 */
const sizeOfStore = (folder: string) => statSync(join(folder, dataFileName), { throwIfNoEntry: false })?.size

type Outcome<Store> = { store: Store } | { error: unknown }

class Opening<Store> {
  readonly #situation: OpenSituation<Store>
  readonly #settings: typeof tvSettings

  constructor(situation: OpenSituation<Store>) {
    this.#situation = situation
    this.#settings = situation.isTvDevice ? tvSettings : phoneSettings
  }

  async tryFolder(folder: string): Promise<Outcome<Store>> {
    const { attempts, sizeMiB, smallerSizesMiB, pauseAfterHangMs } = this.#settings
    const holdsStore = Boolean(sizeOfStore(folder))
    for (let attempt = 1; ; attempt++) {
      let outcome = await this.#attempt(folder, sizeMiB)
      for (const smaller of smallerSizesMiB) {
        if ('store' in outcome || !isOutOfMemoryError(outcome.error)) break
        log(`OOM → reintentando con maxSizeMiB=${smaller}`)
        outcome = await this.#attempt(folder, smaller)
      }
      if ('store' in outcome) return outcome
      if (holdsStore && isTryAgainError(outcome.error)) {
        log(`another program has locked the store in ${folder}`)
        this.#situation.onLocked?.()
        await this.#pause(pauseWhileLockedMs)
        attempt--
        continue
      }
      log(`attempt ${attempt}/${attempts} failed: ${outcome.error} (dir=${folder})`)
      if (attempt === attempts || isCorruptStoreError(outcome.error)) return outcome
      if (isTimeoutError(outcome.error)) await this.#pause(pauseAfterHangMs)
      await this.#pause(Math.min(300 * 2 ** (attempt - 1), 3000))
    }
  }

  /** Sets the old store aside and opens an empty one. If that fails, restores the old one. */
  async replaceStore(folder: string): Promise<Store> {
    await moveStore(folder, dataFileName, oldFileName)
    try {
      return await this.openEmpty([folder])
    } catch (error) {
      await moveStore(folder, oldFileName, dataFileName)
      throw error
    }
  }

  /** Last resort: creates an empty store, on phones and tablets with a lower size limit. */
  async openEmpty(folders: string[]): Promise<Store> {
    log('☢️ Recuperación nuclear: la base de datos empieza de nuevo…')
    const { pauseBeforeResetMs, resetSizeMiB } = this.#settings
    await this.#pause(pauseBeforeResetMs)
    let lastError: unknown
    for (const folder of folders) {
      const outcome = await this.#attempt(folder, resetSizeMiB)
      if ('store' in outcome) {
        log(`✅ Recuperación nuclear exitosa en ${folder} (maxSizeMiB=${resetSizeMiB})`)
        return outcome.store
      }
      log(`❌ Nuclear falló en ${folder}: ${outcome.error}`)
      lastError = outcome.error
    }
    throw lastError
  }

  /**
   * Opens the store once and checks that it answers. Returns errors; throws only if the whole opening was cancelled.
   */
  async #attempt(folder: string, maxSizeMiB: number): Promise<Outcome<Store>> {
    const { engine, signal } = this.#situation
    const startedAt = performance.now()
    let store: Store | undefined
    try {
      store = await this.#open(join(folder, dataFileName), maxSizeMiB)
      await this.#warmUp(store)
      signal.throwIfAborted()
      const elapsed = Math.round(performance.now() - startedAt)
      log(`✅ opened in ${folder} (maxSizeMiB=${maxSizeMiB}, ${elapsed}ms)`)
      return { store }
    } catch (error) {
      if (store) await engine.close(store).catch(() => {})
      signal.throwIfAborted()
      return { error }
    }
  }

  /** Gives up if the engine doesn't answer in time. */
  async #open(file: string, maxSizeMiB: number): Promise<Store> {
    const { engine, clock, signal } = this.#situation
    const limitMs = this.#settings.openTimeoutMs
    const expired = new AbortController()
    const timer = clock.after(limitMs, () => {
      expired.abort(
        new StoreTimeout(`The store didn't open in ${limitMs / 1000} s (maxSizeMiB=${maxSizeMiB}).`),
      )
    })
    const givenUp = AbortSignal.any([signal, expired.signal])
    const opened = engine.open(file, maxSizeMiB, givenUp)
    return await new Promise<Store>((resolve, reject) => {
      givenUp.addEventListener('abort', () => {
        reject(givenUp.reason)
        // Closes the store if it opens after all, because another attempt may already have opened it.
        opened.then(store => engine.close(store)).catch(() => {})
      })
      opened.then(resolve, reject)
    }).finally(() => timer[Symbol.dispose]())
  }

  async #warmUp(store: Store) {
    const tries = this.#settings.queryTries
    for (let attempt = 1; ; attempt++) {
      try {
        return await this.#situation.engine.query(store)
      } catch (error) {
        log(`warmup attempt ${attempt}/${tries}: ${error}`)
        if (!isRetriableOpenError(error) || attempt === tries) throw error
        await this.#pause(Math.min(350 * attempt, 2500))
      }
    }
  }

  async #pause(ms: number) {
    const { clock, signal } = this.#situation
    const calledOff = new Promise(resolve => signal.addEventListener('abort', resolve, { once: true }))
    await Promise.race([sleep(clock, ms), calledOff])
    signal.throwIfAborted()
  }
}

/** Renames the files of a store, replacing any store that already has the new name. */
async function moveStore(folder: string, from: string, to: string) {
  for (const part of storeParts) await rm(join(folder, to + part), { force: true })
  for (const part of storeParts) {
    await rename(join(folder, from + part), join(folder, to + part)).catch(error => {
      if (error.code !== 'ENOENT') throw error
    })
  }
}

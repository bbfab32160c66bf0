import { action, makeObservable, observableRef } from 'mobx'
import type { ImportProblem } from '../../../core/sources/importProblems'

export interface ImportState {
  /** The provider of the running or last import. */
  providerId?: number
  isImporting: boolean
  /** True during a quick refresh, while the stored catalog stays usable. */
  isSilentRefreshing: boolean
  /** Incremented after each successful import. The catalog screens of phones and tablets then return to all groups. */
  catalogRevision: number
  /** Overall progress, 0 to 1. Each kind has its own below. */
  progress: number
  message: string
  /** Message that says why the last import failed. Cleared by the next import, a successful refresh or a reset. */
  error?: string
  /** Why the last import failed, as a code. */
  problem?: ImportProblem
  /**
   * Number of items imported. Grows kind by kind when an account is imported on a phone or tablet; in all other
   * imports, it is only set once all items are stored.
   */
  totalCount: number
  liveProgress: number
  moviesProgress: number
  seriesProgress: number
  showKindProgress: boolean
}

const idle: ImportState = {
  isImporting: false,
  isSilentRefreshing: false,
  catalogRevision: 0,
  progress: 0,
  message: '',
  totalCount: 0,
  liveProgress: 0,
  moviesProgress: 0,
  seriesProgress: 0,
  showKindProgress: false,
}

/** Screens show throttled changes after this long without a further one, or with the next call of `update`. */
const notifyDelayMs = 150

/** The progress of an import, as screens show it. */
export class ImportStatus implements ImportState {
  #current = idle
  #notifyTimer?: ReturnType<typeof setTimeout>
  /** The state that observers have seen. */
  shown = idle

  constructor() {
    makeObservable(this, { shown: observableRef, update: action })
  }

  get providerId() {
    return this.shown.providerId
  }
  get isImporting() {
    return this.shown.isImporting
  }
  get isSilentRefreshing() {
    return this.shown.isSilentRefreshing
  }
  get catalogRevision() {
    return this.shown.catalogRevision
  }
  get progress() {
    return this.shown.progress
  }
  get message() {
    return this.shown.message
  }
  get error() {
    return this.shown.error
  }
  get problem() {
    return this.shown.problem
  }
  get totalCount() {
    return this.shown.totalCount
  }
  get liveProgress() {
    return this.shown.liveProgress
  }
  get moviesProgress() {
    return this.shown.moviesProgress
  }
  get seriesProgress() {
    return this.shown.seriesProgress
  }
  get showKindProgress() {
    return this.shown.showKindProgress
  }

  /** Changes the state and notifies observers immediately. This includes earlier throttled changes. */
  update(changes: Partial<ImportState>) {
    this.#current = { ...this.#current, ...changes }
    this.shown = this.#current
  }

  updateThrottled(changes: Partial<ImportState>) {
    this.#current = { ...this.#current, ...changes }
    clearTimeout(this.#notifyTimer)
    this.#notifyTimer = setTimeout(() => this.update({}), notifyDelayMs)
  }

  setImportProgress(message: string, progress: number, { throttled = false } = {}) {
    if (throttled) this.updateThrottled({ message, progress })
    else this.update({ message, progress })
  }

  /** Clears the last import and its error. A quick refresh continues. */
  resetImportState() {
    const { isSilentRefreshing, catalogRevision } = this.#current
    const kept = { isSilentRefreshing, catalogRevision }
    this.update({ ...idle, error: undefined, problem: undefined, providerId: undefined, ...kept })
  }
}

import { action, makeObservable, observableRef } from 'mobx'
import type { ImportProblem } from '../../../core/sources/importProblems'

export interface ImportState {
  /** Whose import runs, or was the last to. */
  providerId?: number
  isImporting: boolean
  /** A quick refresh runs: the catalog stays usable meanwhile. */
  isSilentRefreshing: boolean
  /** 0 to 1, like the three of the kinds. */
  progress: number
  message: string
  /** Why the last import failed; kept until the next one begins. */
  error?: string
  /** The same for who has to know more than its text. */
  problem?: ImportProblem
  /** Items imported so far. */
  totalCount: number
  liveProgress: number
  moviesProgress: number
  seriesProgress: number
  showKindProgress: boolean
}

const idle: ImportState = {
  isImporting: false,
  isSilentRefreshing: false,
  progress: 0,
  message: '',
  totalCount: 0,
  liveProgress: 0,
  moviesProgress: 0,
  seriesProgress: 0,
  showKindProgress: false,
}

/** A stream of byte counts redraws the screens once it pauses for this long. */
const notifyDelayMs = 150

/** How far an import has got, as screens show it. */
export class ImportStatus implements ImportState {
  #current = idle
  #notifyTimer?: ReturnType<typeof setTimeout>
  /** What observers have been told. */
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

  /** Changes the state and tells everyone at once, of throttled changes too. */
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

  /** Forgets the last import and its error. A quick refresh goes on. */
  resetImportState() {
    this.update({
      ...idle,
      error: undefined,
      problem: undefined,
      providerId: undefined,
      isSilentRefreshing: this.#current.isSilentRefreshing,
    })
  }
}

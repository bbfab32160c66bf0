import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { type Clock, SingleTimer } from '../../../core/clock'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import type { AiSearchRequest, CatalogueSearch } from '../../../device/api'
import { replaceSnackBar } from '../../ui/routes'
import { ResultColumns } from './ResultColumns'

/** So long what was there before stays in sight. */
const slowAfterMs = 400

/** One search after the other: only what the last one has found counts. */
export class SearchRun {
  isSearching = false
  /** It takes so long that the viewer has to be told. */
  isSlow = false
  /** Until the next search has an answer, or until it is cleared. */
  results: ResultColumns | undefined
  /** The model was asked too often: so long until it may be asked again. */
  cooldownSeconds = 0
  readonly #search: CatalogueSearch
  readonly #clock: Clock
  readonly #turns = new Latest()
  readonly #patience: SingleTimer
  #countdown?: Disposable

  constructor(search: CatalogueSearch, clock: Clock) {
    this.#search = search
    this.#clock = clock
    this.#patience = new SingleTimer(clock)
    makeAutoObservable(this, { results: observableRef })
  }

  /** False when the answer came too late: something else was searched for, or nothing any more. */
  async run(request: AiSearchRequest): Promise<boolean> {
    const isWanted = this.#turns.begin()
    this.isSearching = true
    this.isSlow = false
    this.#patience.start(slowAfterMs, () => runInAction(() => (this.isSlow = true)))
    try {
      const { result, waitSeconds } = await this.#search.searchCatalogueWithAi(request)
      if (!isWanted()) return false
      this.end(result && new ResultColumns(result))
      if (waitSeconds) this.startCooldown(waitSeconds)
    } catch (error) {
      if (!isWanted()) return false
      log.warn('[TvSearch]', error)
      replaceSnackBar('No se pudo completar la búsqueda.', { error: true })
      this.end()
    }
    return true
  }

  clear() {
    this.#turns.end()
    this.end()
  }

  stop() {
    this.#turns.end()
    this.#patience.stop()
    this.#countdown?.[Symbol.dispose]()
  }

  private end(results?: ResultColumns) {
    this.#patience.stop()
    this.isSearching = false
    this.isSlow = false
    this.results = results
  }

  private startCooldown(seconds: number) {
    this.#countdown?.[Symbol.dispose]()
    this.cooldownSeconds = seconds
    this.#countdown = this.#clock.every(1000, () =>
      runInAction(() => {
        this.cooldownSeconds--
        if (this.cooldownSeconds < 1) this.#countdown?.[Symbol.dispose]()
      }),
    )
  }
}

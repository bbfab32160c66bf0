import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { Clock } from '../../../core/clock'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import type { AiSearchRequest, CatalogueSearch } from '../../../device/api'
import { replaceSnackBar } from '../../ui/routes'
import { ResultColumns } from './ResultColumns'

/** One search after the other: only what the last one has found counts. */
export class SearchRun {
  isSearching = false
  /** Until the next search, or until it is cleared. */
  results: ResultColumns | undefined
  /** The model was asked too often: so long until it may be asked again. */
  cooldownSeconds = 0
  readonly #search: CatalogueSearch
  readonly #clock: Clock
  readonly #turns = new Latest()
  #countdown?: Disposable

  constructor(search: CatalogueSearch, clock: Clock) {
    this.#search = search
    this.#clock = clock
    makeAutoObservable(this, { results: observableRef })
  }

  /** False when the answer came too late: something else was searched for, or nothing any more. */
  async run(request: AiSearchRequest): Promise<boolean> {
    const isWanted = this.#turns.begin()
    this.isSearching = true
    this.results = undefined
    try {
      const { result, waitSeconds } = await this.#search.searchCatalogueWithAi(request)
      if (!isWanted()) return false
      if (result) runInAction(() => (this.results = new ResultColumns(result)))
      else this.startCooldown(waitSeconds)
    } catch (error) {
      if (!isWanted()) return false
      log.warn('[TvSearch]', error)
      replaceSnackBar('No se pudo completar la búsqueda.', { error: true })
    }
    runInAction(() => (this.isSearching = false))
    return true
  }

  clear() {
    this.#turns.end()
    this.isSearching = false
    this.results = undefined
  }

  stop() {
    this.#turns.end()
    this.#countdown?.[Symbol.dispose]()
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

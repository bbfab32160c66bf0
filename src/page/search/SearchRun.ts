import { makeAutoObservable, runInAction } from 'mobx'
import { type Clock, SingleTimer } from '../../core/clock'
import { Latest } from '../../core/latest'
import { log } from '../../core/log'
import type { AiSearchRequest, AiSearchResult, CatalogSearch } from '../../device/api'
import { replaceSnackBar } from '../ui/routes'

/** So long what was there before stays in sight. */
const slowAfterMs = 400

/** One search after the other: only the answer to the last one counts. */
export class SearchRun {
  isSearching = false
  /** It takes so long that the viewer has to be told. */
  isSlow = false
  readonly #search: CatalogSearch
  readonly #turns = new Latest()
  readonly #patience: SingleTimer

  constructor(search: CatalogSearch, clock: Clock) {
    this.#search = search
    this.#patience = new SingleTimer(clock)
    makeAutoObservable(this)
  }

  /**
   * False when the answer came too late: something else was searched for, or nothing any more. Nothing is taken when the
   * search has failed, and the viewer was told.
   */
  async run(request: AiSearchRequest, take: (result: AiSearchResult | undefined) => void): Promise<boolean> {
    const isWanted = this.#turns.begin()
    this.isSearching = true
    this.isSlow = false
    this.#patience.start(slowAfterMs, () => runInAction(() => (this.isSlow = true)))
    const result = await this.#search.searchCatalogWithAi(request).catch(error => {
      log.warn('[Search]', error)
      if (isWanted()) replaceSnackBar('No se pudo completar la búsqueda.', { error: true })
      return undefined
    })
    if (!isWanted()) return false
    // In one go: nobody sees what was there before once more.
    runInAction(() => {
      this.end()
      take(result)
    })
    return true
  }

  /** The answer to the last search isn't wanted any more. */
  giveUp() {
    this.#turns.end()
    this.end()
  }

  private end() {
    this.#patience.stop()
    this.isSearching = false
    this.isSlow = false
  }
}

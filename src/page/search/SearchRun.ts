import { makeAutoObservable, runInAction } from 'mobx'
import { type Clock, SingleTimer } from '../../core/clock'
import { Latest } from '../../core/latest'
import { log } from '../../core/log'
import type { AiSearchRequest, AiSearchResult, CatalogSearch } from '../../device/api'
import { replaceSnackBar } from '../ui/routes'
import { appLanguage } from '../window/language'

/** How long the previous results stay visible during a search. */
const slowAfterMs = 400

/** Runs searches. Only the response to the latest one counts. */
export class SearchRun {
  isSearching = false
  /** True if the search takes so long that the viewer should see a wait indicator. */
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
   * Searches, preferring the language of the interface, and calls `take` with the result. If the search fails, shows a
   * message and calls `take` with undefined. Returns false, without calling `take`, if another search has started or
   * this one was cancelled.
   */
  async run(request: AiSearchRequest, take: (result: AiSearchResult | undefined) => void): Promise<boolean> {
    const isWanted = this.#turns.begin()
    this.isSearching = true
    this.isSlow = false
    this.#patience.start(slowAfterMs, () => runInAction(() => (this.isSlow = true)))
    const inLanguage = { ...request, languageCode: appLanguage() }
    const result = await this.#search.searchCatalogWithAi(inLanguage).catch(error => {
      log.warn('[Search]', error)
      if (isWanted()) replaceSnackBar('No se pudo completar la búsqueda.', { error: true })
      return undefined
    })
    if (!isWanted()) return false
    // Ends the search and shows its result in one step, so that the previous results don't flash up again.
    runInAction(() => {
      this.end()
      take(result)
    })
    return true
  }

  /** Cancels the current search. */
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

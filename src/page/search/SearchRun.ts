import { makeAutoObservable, runInAction } from 'mobx'
import { type Clock, SingleTimer } from '../../core/clock'
import { Latest } from '../../core/latest'
import { log } from '../../core/log'
import type { AiSearchAnswer, AiSearchRequest, CatalogSearch } from '../../device/api'
import { replaceSnackBar } from '../ui/routes'

/** So long what was there before stays in sight. */
const slowAfterMs = 400

/** Without anything the search has failed, and the viewer was told. */
type Answer = Partial<AiSearchAnswer>

/** One search after the other: only the answer to the last one counts. */
export class SearchRun {
  isSearching = false
  /** It takes so long that the viewer has to be told. */
  isSlow = false
  /** The model was asked too often: so long until it may be asked again. */
  cooldownSeconds = 0
  readonly #search: CatalogSearch
  readonly #clock: Clock
  readonly #turns = new Latest()
  readonly #patience: SingleTimer
  #countdown?: Disposable

  constructor(search: CatalogSearch, clock: Clock) {
    this.#search = search
    this.#clock = clock
    this.#patience = new SingleTimer(clock)
    makeAutoObservable(this)
  }

  /** False when the answer came too late: something else was searched for, or nothing any more. */
  async run(request: AiSearchRequest, take: (answer: Answer) => void): Promise<boolean> {
    const isWanted = this.#turns.begin()
    this.isSearching = true
    this.isSlow = false
    this.#patience.start(slowAfterMs, () => runInAction(() => (this.isSlow = true)))
    const answer = await this.#search.searchCatalogWithAi(request).catch((error): Answer => {
      log.warn('[Search]', error)
      if (isWanted()) replaceSnackBar('No se pudo completar la búsqueda.', { error: true })
      return {}
    })
    if (!isWanted()) return false
    // In one go: nobody sees what was there before once more.
    runInAction(() => {
      this.end()
      if (answer.waitSeconds) this.startCooldown(answer.waitSeconds)
      take(answer)
    })
    return true
  }

  /** The answer to the last search isn't wanted any more. */
  giveUp() {
    this.#turns.end()
    this.end()
  }

  stop() {
    this.giveUp()
    this.#countdown?.[Symbol.dispose]()
  }

  private end() {
    this.#patience.stop()
    this.isSearching = false
    this.isSlow = false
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

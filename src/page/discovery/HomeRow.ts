import { makeObservable, observable, observableRef, runInAction } from 'mobx'
import { type Clock, SingleTimer, systemClock } from '../../core/clock'
import { Latest } from '../../core/latest'
import { log } from '../../core/log'
import { isSameDay } from '../../core/time/dateText'

/** Where the items of a row come from. */
export interface RowSource {
  /** Identifies the user's list or the service. When the owner changes, the old items are removed. */
  owner: string
  /** Changes when the source may have new items; `refresh()` then reloads the row. */
  edition: string
}

export interface RowAnswer<Item> {
  items: readonly Item[]
  /**
   * Set if the items are incomplete: they don't replace earlier ones from the same owner, and `refresh()` loads the row
   * again.
   */
  isPart?: boolean
}

interface Filling<Item> {
  /**
   * Where the row's items come from. While this is undefined, nothing is loaded: the source isn't known yet, or the row
   * isn't needed.
   */
  source(): RowSource | undefined
  /** Undefined if there was no answer. */
  load(): Promise<RowAnswer<Item> | undefined>
  /**
   * Returns true if the items are out of date although the source hasn't changed. By default, items loaded on an
   * earlier day are out of date.
   */
  isOld?(now: number, loadedAt: number): boolean
}

/** How long the previous owner's items may stay, so that new ones can replace them without a gap. */
const graceMs = 200

/** A row on a home or genre screen. `refresh()` retries a failed load, and reloads items that are out of date. */
export class HomeRow<Item> {
  items: readonly Item[] = []
  /** True until it is known whether there are any items. */
  isLoading = true
  /** True if there was no response, and there are no earlier items. */
  hasFailed = false
  protected readonly clock: Clock
  /** The `RowSource.owner` of the current items. */
  protected owner?: string
  readonly #filling: Filling<Item>
  readonly #grace: SingleTimer
  readonly #loads = new Latest()
  #whole?: { edition: string; at: number }
  #asked?: string

  constructor(filling: Filling<Item>, clock = systemClock) {
    this.#filling = filling
    this.clock = clock
    this.#grace = new SingleTimer(clock)
    makeObservable(this, { items: observableRef, isLoading: observable, hasFailed: observable })
  }

  /** Loads whatever is missing or out of date. */
  async refresh() {
    if (!this.#isUpToDate) await this.#ask()
  }

  /** Loads even if the row is up to date, for example when the user retries. An empty row shows that it is loading. */
  async load() {
    if (this.items.length === 0) {
      runInAction(() => {
        this.isLoading = true
        this.hasFailed = false
      })
    }
    await this.#ask()
  }

  /** Empties the row and drops a pending response. Call when the row is no longer wanted. */
  protected clear() {
    this.#loads.end()
    this.#grace.stop()
    this.#asked = undefined
    this.#whole = undefined
    runInAction(() => {
      this.items = []
      this.isLoading = false
    })
  }

  get #isUpToDate(): boolean {
    const { source, isOld = isOfAnotherDay } = this.#filling
    const whole = this.#whole
    if (!whole || this.#asked !== undefined) return false
    return whole.edition === source()?.edition && !isOld(this.clock.now(), whole.at)
  }

  async #ask() {
    const source = this.#filling.source()
    // There is nothing to load from, or this edition is already loading.
    if (!source || source.edition === this.#asked) return
    const { owner, edition } = source
    const isWanted = this.#loads.begin()
    this.#asked = edition
    // If the previous edition had no items, the new one may have some, so the row counts as loading again.
    const isKnown = owner === this.owner && (this.items.length > 0 || !this.#whole)
    if (isKnown) this.#grace.stop()
    else this.#grace.start(graceMs, () => this.#empty())
    const at = this.clock.now()
    const answer = await this.#filling.load().catch(error => {
      log.warn('[Home] row:', error)
    })
    if (!isWanted()) return
    this.#asked = undefined
    this.#grace.stop()
    const isWhole = answer !== undefined && !answer.isPart
    this.#whole = isWhole ? { edition, at } : undefined
    runInAction(() => {
      // After a failure or an incomplete response, the owner's earlier items stay.
      if (isWhole || owner !== this.owner || this.items.length === 0) this.take(answer?.items ?? [], owner)
      this.isLoading = false
      this.hasFailed = !answer && this.items.length === 0
    })
  }

  protected take(items: readonly Item[], owner: string) {
    this.items = items
    this.owner = owner
  }

  #empty() {
    runInAction(() => {
      this.items = []
      this.isLoading = true
    })
  }
}

const isOfAnotherDay = (now: number, loadedAt: number) => !isSameDay(now, loadedAt)

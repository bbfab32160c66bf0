import { makeObservable, observable, observableRef, runInAction } from 'mobx'
import { type Clock, SingleTimer, systemClock } from '../../core/clock'
import { Latest } from '../../core/latest'
import { log } from '../../core/log'
import { isSameDay } from '../../core/time/dateText'

/** Where the items of a row come from. */
export interface RowSource {
  /** A list, a service: what another one has given goes. */
  owner: string
  /** Another one has other items. */
  edition: string
}

export interface RowAnswer<Item> {
  items: readonly Item[]
  /** Better than nothing, but not than what is there; the rest is asked for again. */
  isPart?: boolean
}

interface Filling<Item> {
  /** Undefined while that isn't known, or nobody wants the row. */
  source(): RowSource | undefined
  /** Undefined when there is no answer. */
  load(): Promise<RowAnswer<Item> | undefined>
  /** Whether there are others by now, though the source is the same. */
  isOld?(now: number, loadedAt: number): boolean
}

/** So long the items of another source may stand: what is there by then takes their place at once. */
const graceMs = 200

/** Something of a home or a genre that is loaded: asked for until it is there, and anew when there are others. */
export class HomeRow<Item> {
  items: readonly Item[] = []
  /** What there is isn't known yet. */
  isLoading = true
  /** There was no answer, and nothing is there from before. */
  hasFailed = false
  protected readonly clock: Clock
  /** Of the items that are there. */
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

  /** Asks for what is missing or out of date. */
  async refresh() {
    if (!this.#isUpToDate) await this.#ask()
  }

  /** For who wants to see it now: what there is is asked for anew. */
  async load() {
    if (this.items.length === 0) {
      runInAction(() => {
        this.isLoading = true
        this.hasFailed = false
      })
    }
    await this.#ask()
  }

  /** Nobody wants to see it any more. */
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
    // What is asked already comes; another edition doesn't wait for it.
    if (!source || source.edition === this.#asked) return
    const { owner, edition } = source
    const isWanted = this.#loads.begin()
    this.#asked = edition
    // That there was nothing before says nothing of what there is now.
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
      // Otherwise what is there stays, unless it is somebody else's.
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

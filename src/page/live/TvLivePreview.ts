import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { type StreamItem, streamItemKey } from '../../core/catalogue'
import { Latest } from '../../core/latest'

interface Ways {
  /** Asks for the PIN where one is needed. */
  maySee: (channel: StreamItem) => Promise<boolean>
  /** Opens the player; resolves when it is closed again. */
  watch: (channel: StreamItem) => Promise<unknown>
}

/** What OK on a channel means on the TV: the first one plays it beside the grid, the next one in the player. */
export class TvLivePreview {
  channel?: StreamItem = undefined
  readonly #ways: Ways
  readonly #requests = new Latest()

  constructor(ways: Ways) {
    this.#ways = ways
    makeAutoObservable(this, { channel: observableRef }, { autoBind: true })
  }

  shows(channel: StreamItem | undefined): boolean {
    return !!channel && !!this.channel && streamItemKey(channel) === streamItemKey(this.channel)
  }

  async select(channel: StreamItem) {
    if (this.shows(channel)) return this.watch(channel)
    this.stop()
    const isWanted = this.#requests.begin()
    if ((await this.#ways.maySee(channel)) && isWanted()) runInAction(() => (this.channel = channel))
  }

  async watch(channel: StreamItem) {
    if (!(await this.#ways.maySee(channel))) return
    // Many accounts allow one stream at a time.
    this.stop()
    await this.#ways.watch(channel)
  }

  stop() {
    this.#requests.end()
    this.channel = undefined
  }
}

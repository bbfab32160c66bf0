import { action, makeObservable, observable, observableRef, runInAction } from 'mobx'
import { type Clock, SingleTimer, systemClock } from '../../../../core/clock'
import { interleaveFound } from '../../../../core/discovery/mixTitles'
import type { TmdbItem } from '../../../../core/discovery/tmdbItem'
import { Latest } from '../../../../core/latest'
import type { DiscoveryApi } from '../../../../device/api'

const restMs = 600
const fewestLetters = 3

/** Searches for a title while its name is being typed. */
export class WhereToWatchSearch {
  text = ''
  results: readonly TmdbItem[] = []
  isLoading = false
  hasFailed = false
  /** The text of the latest search, whose results may still be loading. */
  searched = ''
  readonly #discovery: Pick<DiscoveryApi, 'searchTmdbTitles'>
  readonly #rest: SingleTimer
  readonly #searches = new Latest()

  constructor(discovery: Pick<DiscoveryApi, 'searchTmdbTitles'>, clock: Clock = systemClock) {
    this.#discovery = discovery
    this.#rest = new SingleTimer(clock)
    makeObservable(this, {
      text: observable,
      results: observableRef,
      isLoading: observable,
      hasFailed: observable,
      searched: observable,
      type: action,
      clear: action,
    })
  }

  type(text: string) {
    this.text = text
    if (text.trim().length < fewestLetters) this.#rest.stop()
    else this.#rest.start(restMs, () => void this.search())
  }

  /** Searches immediately, whatever the length of the text. Repeats a search only if it found nothing. */
  async search() {
    this.#rest.stop()
    const wanted = this.text.trim()
    const isKnown = wanted === this.searched && (this.isLoading || this.results.length > 0)
    if (!wanted || isKnown) return
    const isWanted = this.#searches.begin()
    runInAction(() => {
      this.searched = wanted
      this.isLoading = true
    })
    const found = await this.#discovery.searchTmdbTitles(wanted).catch(() => undefined)
    if (!isWanted()) return
    runInAction(() => {
      this.isLoading = false
      this.hasFailed = !found
      this.results = interleaveFound(found ?? [])
    })
  }

  clear() {
    this.close()
    this.text = ''
    this.results = []
    this.isLoading = false
    this.hasFailed = false
    this.searched = ''
  }

  close() {
    this.#rest.stop()
    this.#searches.end()
  }
}

import { makeAutoObservable, observableRef } from 'mobx'
import { type ContentKind, type StreamItem, streamTypeOf } from '../../../core/catalog'
import { systemClock } from '../../../core/clock'
import type { CatalogSearch } from '../../../device/api'
import { SearchRun } from '../../search/SearchRun'

/** Finds what a phrase means, in place of the names that contain it. Each phrase is asked for once, when it is complete. */
export class PhraseSearch {
  /** The user has chosen this way to search. */
  isOn = false
  /** What the items are for. */
  phrase = ''
  /** What was found last; undefined while nothing was searched for. */
  items: readonly StreamItem[] | undefined = undefined
  readonly #kind: ContentKind
  readonly #run: SearchRun

  constructor(kind: ContentKind, search: CatalogSearch) {
    this.#kind = kind
    this.#run = new SearchRun(search, systemClock)
    makeAutoObservable(this, { items: observableRef }, { autoBind: true })
  }

  get isSearching(): boolean {
    return this.#run.isSearching
  }

  setOn(isOn: boolean) {
    this.isOn = isOn
    this.forget()
  }

  /** The other lists of the user stay out: this screen shows one. */
  async search(phrase: string, providerId: number | undefined) {
    const query = phrase.trim()
    if (!query) return this.forget()
    const request = { query, providerId, kinds: [streamTypeOf(this.#kind)], limit: 120 }
    await this.#run.run(request, result => {
      if (!result) return
      this.phrase = query
      this.items = result[this.#kind]
    })
  }

  forget() {
    this.#run.giveUp()
    this.items = undefined
  }
}

import { makeAutoObservable, observableRef } from 'mobx'
import { type ContentKind, type StreamItem, streamTypeOf } from '../../../core/catalog'
import { systemClock } from '../../../core/clock'
import type { CatalogSearch } from '../../../device/api'
import { SearchRun } from '../../search/SearchRun'

const mostFound = 120

/** Searches by the meaning of a phrase instead of by name. A phrase is sent once it is complete, not while typing. */
export class PhraseSearch {
  /** True if the user has chosen this kind of search. */
  isOn = false
  /** The phrase that `items` belong to. */
  phrase = ''
  /** Results of the last search; undefined without one. */
  items: readonly StreamItem[] | undefined = undefined
  readonly #kind: ContentKind
  readonly #run: SearchRun

  constructor(kind: ContentKind, search: CatalogSearch) {
    this.#kind = kind
    this.#run = new SearchRun(search, systemClock)
    makeAutoObservable(this, { items: observableRef }, { autoBind: true })
  }

  /** True if there may be more results than `items`. */
  get hasMore(): boolean {
    return this.items?.length === mostFound
  }

  get isSearching(): boolean {
    return this.#run.isSearching
  }

  setOn(isOn: boolean) {
    this.isOn = isOn
    this.forget()
  }

  /** Searches only the given provider, because the screen shows no others. */
  async search(phrase: string, providerId: number | undefined) {
    const query = phrase.trim()
    if (!query) return this.forget()
    const request = { query, providerId, kinds: [streamTypeOf(this.#kind)], limit: mostFound }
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

import { observable, runInAction } from 'mobx'
import { kindOfTmdbItem, type TmdbItem } from '../../../core/discovery/tmdbItem'
import type { DiscoveryApi } from '../../../device/api'
import type { HomeTitle } from '../HomeLists'

type Title = Pick<TmdbItem, 'id' | 'media_type'>

const keyOf = ({ id, media_type }: Title) => `${media_type} ${id}`

/** The names of the streaming services whose subscribers can watch a title. Requested once per title. */
export class AlsoOn {
  readonly #discovery: Pick<DiscoveryApi, 'fetchWatchProviders'>
  readonly #names = observable.map<string, readonly string[]>({}, { deep: false })

  constructor(discovery: Pick<DiscoveryApi, 'fetchWatchProviders'>) {
    this.#discovery = discovery
  }

  /** Up to three names; empty until they have loaded. */
  namesFor(title: Title): readonly string[] {
    return this.#names.get(keyOf(title)) ?? []
  }

  async ask(title: HomeTitle) {
    if (title.own) return
    const key = keyOf(title)
    if (this.#names.has(key)) return
    runInAction(() => this.#names.set(key, []))
    const offers = await this.#discovery
      .fetchWatchProviders(kindOfTmdbItem(title), Number(title.id), 'ES')
      .catch(() => undefined)
    if (!offers) {
      runInAction(() => this.#names.delete(key))
      return
    }
    const names = offers.providers
      .filter(({ offers }) => offers.includes('subscription'))
      .map(({ providerName }) => providerName)
    runInAction(() => this.#names.set(key, names.filter(Boolean).slice(0, 3)))
  }
}

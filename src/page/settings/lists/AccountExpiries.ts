import { makeAutoObservable, observable, runInAction } from 'mobx'
import type { SourcesApi } from '../../../device/api'

/** Expiry dates of the Xtream accounts among the user's lists, if their servers report them. */
export class AccountExpiries {
  /** When this changes, components that show an expiry date request it again. */
  round = 0
  readonly #known = observable.map<number, number | null>()
  readonly #sources: Pick<SourcesApi, 'fetchXtreamExpiry'>
  readonly #askedIn = new Map<number, number>()

  constructor(sources: Pick<SourcesApi, 'fetchXtreamExpiry'>) {
    this.#sources = sources
    makeAutoObservable(this, { of: false }, { autoBind: true })
  }

  of(providerId: number): number | undefined {
    return this.#known.get(providerId) ?? undefined
  }

  /** Asks the server once per round. Without a response, the last known date stays. */
  async ask(providerId: number) {
    const { round } = this
    if (this.#askedIn.get(providerId) === round) return
    this.#askedIn.set(providerId, round)
    const expiresAt = await this.#sources.fetchXtreamExpiry(providerId).catch(() => undefined)
    if (expiresAt !== undefined && this.#askedIn.get(providerId) === round) {
      runInAction(() => this.#known.set(providerId, expiresAt))
    }
  }

  /** Requests all dates again, because accounts may have been renewed. */
  askAgain() {
    this.round++
  }

  /** Forgets a list's date and requests it again, because the list may use a different account now. */
  forget(providerId: number) {
    this.#known.delete(providerId)
    this.round++
  }
}

import { makeAutoObservable, observable, runInAction } from 'mobx'
import type { SourcesApi } from '../../../device/api'

/** When the accounts end, as far as their servers tell. */
export class AccountExpiries {
  /** Who shows an account asks anew when this has changed. */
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

  /** Once in each round; until there is an answer, and when there is none, the last one counts. */
  async ask(providerId: number) {
    const { round } = this
    if (this.#askedIn.get(providerId) === round) return
    this.#askedIn.set(providerId, round)
    const expiresAt = await this.#sources.fetchXtreamExpiry(providerId).catch(() => undefined)
    if (expiresAt !== undefined && this.#askedIn.get(providerId) === round) {
      runInAction(() => this.#known.set(providerId, expiresAt))
    }
  }

  /** Accounts are renewed. */
  askAgain() {
    this.round++
  }

  /** It may be another account now. */
  forget(providerId: number) {
    this.#known.delete(providerId)
    this.round++
  }
}

import { makeAutoObservable, runInAction } from 'mobx'
import { Latest } from '../../core/latest'
import { type AccountProblem, accountProblemTexts } from '../../core/sources/importProblems'

export type FindAccountProblem = (providerId: number) => Promise<AccountProblem | undefined>

/**
 * Finds out whether a stream fails because of its provider account, for example because the account has expired. The
 * stream can be retried in the meantime.
 */
export class FailedAccount {
  /** The message for the viewer, which replaces any other. Undefined unless the account is known to be the reason. */
  text?: string = undefined
  readonly #find: FindAccountProblem
  readonly #requests = new Latest()

  constructor(find: FindAccountProblem) {
    this.#find = find
    makeAutoObservable(this)
  }

  /** Call after every failure. */
  async ask(providerId: number | null | undefined) {
    if (!providerId) return
    const isWanted = this.#requests.begin()
    const problem = await this.#find(providerId).catch(() => undefined)
    if (isWanted()) runInAction(() => (this.text = problem && accountProblemTexts[problem]))
  }

  /** Call when the stream plays or is replaced by another. */
  forget() {
    this.#requests.end()
    this.text = undefined
  }
}

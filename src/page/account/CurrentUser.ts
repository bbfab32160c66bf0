import { makeObservable, observableRef, runInAction } from 'mobx'
import type { User } from '../../core/account/user'
import type { AuthService } from '../../device/api'

type SignInSource = Pick<AuthService, 'onUserChange' | 'hasGoogleSignIn'>
type Listener = (user: User | null) => void

/** The signed-in user, as reported by the device. */
export class CurrentUser {
  user: User | null = null
  hasGoogleSignIn = false
  readonly #account: SignInSource
  readonly #listeners = new Set<Listener>()
  #subscription?: Disposable

  constructor(account: SignInSource) {
    this.#account = account
    makeObservable(this, { user: observableRef })
  }

  /** Resolves once the device has reported who is still signed in, if anyone. */
  async load() {
    this.#subscription?.[Symbol.dispose]()
    let heard = () => {}
    const known = new Promise<void>(resolve => {
      heard = resolve
    })
    const follow = async () => {
      this.#subscription = await this.#account.onUserChange(user => {
        this.#tell(user)
        heard()
      })
    }
    const answers = await Promise.all([this.#account.hasGoogleSignIn(), follow(), known])
    this.hasGoogleSignIn = answers[0]
  }

  /** Calls the listener with the current user immediately, and after each event, even if the user is the same. */
  subscribe(listener: Listener): Disposable {
    this.#listeners.add(listener)
    listener(this.user)
    return { [Symbol.dispose]: () => void this.#listeners.delete(listener) }
  }

  #tell(user: User | null) {
    runInAction(() => {
      this.user = user
    })
    for (const listener of this.#listeners) listener(user)
  }
}

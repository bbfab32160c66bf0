import type { User } from '../../../core/account/user'
import { log } from '../../../core/log'
import type { Secrets } from '../../platform/secrets'

/** Stores the secret by which the service recognises the signed-in user. The SDK reads and writes it. */
export class KeptSignIn {
  readonly #secrets: Secrets
  readonly #name: string
  #value?: string
  #isLeaving = false

  private constructor(secrets: Secrets, name: string, value?: string) {
    this.#secrets = secrets
    this.#name = name
    this.#value = value
  }

  static async open(secrets: Secrets, name: string) {
    return new KeptSignIn(secrets, name, await secrets.read(name))
  }

  /** The signed-in user, known without the SDK and without a connection. */
  get user(): User | null {
    if (!this.#value) return null
    const { uid, email = null } = JSON.parse(this.#value) as Partial<User>
    return uid ? { uid, email } : null
  }

  /** Removes the stored sign-in, then calls `signOut`. Until that ends, the SDK can't store the sign-in again. */
  async leave(signOut: () => Promise<void>) {
    this.#isLeaving = true
    await this.#keep(undefined)
    await signOut().finally(() => {
      this.#isLeaving = false
    })
  }

  /** The storage for the SDK, which expects a class that it can instantiate without arguments. */
  get persistence() {
    const kept = this
    return class {
      static readonly type = 'LOCAL'
      readonly type = 'LOCAL'
      async _isAvailable() {
        return true
      }
      async _get(key: string) {
        return isUser(key) && kept.#value ? JSON.parse(kept.#value) : null
      }
      async _set(key: string, value: object) {
        if (isUser(key) && !kept.#isLeaving) await kept.#keep(JSON.stringify(value))
      }
      async _remove(key: string) {
        if (isUser(key)) await kept.#keep(undefined)
      }
      _addListener() {}
      _removeListener() {}
    }
  }

  async #keep(value: string | undefined) {
    this.#value = value
    const kept = value ? this.#secrets.write(this.#name, value) : this.#secrets.remove(this.#name)
    // If this fails, the change is lost at the next start.
    await kept.catch(error => log.error('[Account] The sign-in could not be saved:', error))
  }
}

const isUser = (key: string) => key.startsWith('firebase:authUser:')

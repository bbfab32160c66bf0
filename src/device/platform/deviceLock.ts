import { RpcTarget } from 'capnweb'
import type { DeviceLockApi } from './api'

const triesBeforeLockout = 5
const lockoutMs = 30_000

/** Replaces a phone's fingerprint reader and screen lock with a code, which is set when the player is started. */
export class DeviceLock extends RpcTarget implements DeviceLockApi {
  readonly #code: string
  readonly #now: () => number
  #wrongTries = 0
  #lockedUntil = 0

  constructor(code = '', now = Date.now) {
    super()
    this.#code = code
    this.#now = now
  }

  async isEnrolled() {
    return this.#code !== ''
  }

  async isLockedOut() {
    return this.#now() < this.#lockedUntil
  }

  async opensWith(code: string) {
    if (!this.#code || (await this.isLockedOut())) return false
    if (code === this.#code) {
      this.#wrongTries = 0
      return true
    }
    if (++this.#wrongTries >= triesBeforeLockout) {
      this.#wrongTries = 0
      this.#lockedUntil = this.#now() + lockoutMs
    }
    return false
  }
}

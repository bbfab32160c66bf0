import { CloudError } from '../../core/account/cloudError'
import type { Clock } from '../../core/clock'

export interface AttemptLimit {
  most: number
  withinMs: number
}

export interface AttemptCount {
  attempts: number
  endsAt: number
}

/**
 * Limits how often something may be tried. A restart resets the counts, unless the caller passes `counts` and stores
 * them itself.
 */
export class Attempts {
  readonly #clock: Clock
  readonly #counts: Map<string, AttemptCount>

  constructor(clock: Clock, counts = new Map<string, AttemptCount>()) {
    this.#clock = clock
    this.#counts = counts
  }

  /** Counts an attempt; fails if there were too many. */
  note(what: string, { most, withinMs }: AttemptLimit) {
    const now = this.#clock.now()
    const known = this.#counts.get(what)
    const count = known && known.endsAt > now ? known : { attempts: 0, endsAt: now + withinMs }
    if (count.attempts >= most) throw new CloudError('auth', 'too-many-requests', 'Demasiados intentos')
    count.attempts++
    if (count !== known) this.#keep(what, count)
  }

  /**
   * Resets the count for `what` and for every name that starts with `what` and a space. Call this after a successful
   * attempt.
   */
  forget(what: string) {
    for (const known of this.#counts.keys())
      if (`${known} `.startsWith(`${what} `)) this.#counts.delete(known)
  }

  #keep(what: string, count: AttemptCount) {
    if (this.#counts.size >= 10_000) {
      for (const [old, { endsAt }] of this.#counts) if (endsAt <= this.#clock.now()) this.#counts.delete(old)
    }
    this.#counts.set(what, count)
  }
}

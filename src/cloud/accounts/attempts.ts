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

/** Counts what may be tried only so often. Unless the counts are kept elsewhere, a restart forgets them. */
export class Attempts {
  readonly #clock: Clock
  readonly #counts: Map<string, AttemptCount>

  constructor(clock: Clock, counts = new Map<string, AttemptCount>()) {
    this.#clock = clock
    this.#counts = counts
  }

  /** Notes an attempt; fails when there were too many. */
  note(what: string, { most, withinMs }: AttemptLimit) {
    const now = this.#clock.now()
    const known = this.#counts.get(what)
    const count = known && known.endsAt > now ? known : { attempts: 0, endsAt: now + withinMs }
    if (count.attempts >= most) throw new CloudError('auth', 'too-many-requests', 'Demasiados intentos')
    count.attempts++
    if (count !== known) this.#keep(what, count)
  }

  /** The attempt succeeded: those before it don't count any more, nor those of "WHAT and more words". */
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

import { CloudError } from '../../core/account/cloudError'
import type { Clock } from '../../core/clock'

export interface AttemptLimit {
  most: number
  withinMs: number
}

interface Count {
  attempts: number
  endsAt: number
}

/** Counts what may be tried only so often. Kept in memory: a restart forgets it. */
export class Attempts {
  readonly #clock: Clock
  readonly #counts = new Map<string, Count>()

  constructor(clock: Clock) {
    this.#clock = clock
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

  #keep(what: string, count: Count) {
    if (this.#counts.size >= 10_000) {
      for (const [old, { endsAt }] of this.#counts) if (endsAt <= this.#clock.now()) this.#counts.delete(old)
    }
    this.#counts.set(what, count)
  }
}

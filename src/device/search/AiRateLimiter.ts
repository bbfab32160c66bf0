import type { Clock } from '../../core/clock'

const periodSeconds = 60
const mostRequests = 3

/** Allows three requests a minute to the model. */
export class AiRateLimiter {
  readonly #clock: Clock
  #granted: number[] = []

  constructor(clock: Clock) {
    this.#clock = clock
  }

  /** Returns undefined if the request may be sent, and counts it; otherwise how many seconds to wait. */
  tryAcquireAiRequestSlot(): number | undefined {
    const now = this.#clock.now()
    this.#granted = this.#granted.filter(time => now - time <= periodSeconds * 1000)
    if (this.#granted.length >= mostRequests) {
      const age = Math.trunc((now - this.#granted[0]!) / 1000)
      // The clock may have been set back.
      return age < 0 ? periodSeconds : Math.max(1, periodSeconds - age)
    }
    this.#granted.push(now)
    return undefined
  }
}

/*
 * Stores the promise of each answer under its key, before it settles, so that later callers can
 * join it. The map's insertion order serves as age when old entries are dropped.
 */
import type { Clock } from '../../core/clock'

const mostAnswers = 2000
export const halfAnHour = 30 * 60_000

interface KeptAnswer {
  answer: Promise<unknown>
  until: number
}

/** Caches answers, for half an hour by default. Simultaneous requests share one answer; failures aren't cached. */
export class KeptAnswers {
  /** Oldest first. */
  readonly #answers = new Map<string, KeptAnswer>()
  readonly #clock: Clock

  constructor(clock: Clock) {
    this.#clock = clock
  }

  get<Answer>(
    key: string,
    ask: () => Promise<Answer>,
    keepMs: (answer: Answer) => number = () => halfAnHour,
  ): Promise<Answer> {
    const known = this.#answers.get(key)
    if (known && this.#clock.now() < known.until) return known.answer as Promise<Answer>
    this.#forgetOld()
    const answer = ask()
    // Can't expire while pending; the lifetime counts from the answer's arrival. A lifetime of 0
    // makes it expired at once.
    const kept: KeptAnswer = { answer, until: Number.POSITIVE_INFINITY }
    // Setting an existing key would keep its old place in the map.
    this.#answers.delete(key)
    this.#answers.set(key, kept)
    answer.then(
      value => {
        kept.until = this.#clock.now() + keepMs(value)
      },
      () => {
        // The key may hold a newer entry by now, which must stay.
        if (this.#answers.get(key) === kept) this.#answers.delete(key)
      },
    )
    return answer
  }

  #forgetOld() {
    const now = this.#clock.now()
    for (const [key, { until }] of this.#answers) {
      if (until <= now || this.#answers.size > mostAnswers) this.#answers.delete(key)
    }
  }
}

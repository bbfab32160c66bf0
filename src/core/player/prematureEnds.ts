/** Interruptions further apart than this are unrelated. */
const runMs = 45_000

/** Distinguishes a film that broke off from one that has ended, and limits how often it is resumed. */
export class PrematureEnds {
  #count = 0
  #lastAt?: number

  constructor(private readonly mostRetries: number) {}

  /**
   * Returns undefined if the film counts as ended: it has reached its last 5 %, is shorter than 30 s, or has an unknown
   * length. Otherwise returns the number of the interruption, and whether the film may be resumed.
   */
  judge(
    positionMs: number,
    durationMs: number,
    now: number,
  ): { number: number; isAllowed: boolean } | undefined {
    if (durationMs < 30_000 || positionMs >= durationMs * 0.95) return undefined
    if (this.#lastAt !== undefined && now - this.#lastAt >= runMs) this.#count = 0
    this.#lastAt = now
    this.#count++
    return { number: this.#count, isAllowed: this.#count <= this.mostRetries }
  }

  forget() {
    this.#count = 0
    this.#lastAt = undefined
  }
}

/** Ends that lie further apart have nothing to do with each other. */
const runMs = 45_000

/** Tells a film that broke off from one that is over, and how often it may be taken up again. */
export class PrematureEnds {
  #count = 0
  #lastAt?: number

  constructor(private readonly mostRetries: number) {}

  /** Undefined for a real end. */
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

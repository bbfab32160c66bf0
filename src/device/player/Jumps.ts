import { type Clock, sleep } from '../../core/clock'

/** A jump that lands this close counts as done. */
const toleranceMs = 4000
/** For this long after a jump, implausible positions are ignored: the jump may still be waiting for its server. */
const settlesMs = 10_000

/** The jumps in a film or episode. Some servers refuse them, others only jump at a later attempt. */
export class Jumps {
  readonly #clock: Clock
  #last?: { toMs: number; at: number }
  /** The last position that the media engine has reported since the stream was opened, if any. */
  reachedMs?: number

  constructor(clock: Clock) {
    this.#clock = clock
  }

  /** Call this when a stream is opened. */
  forget() {
    this.#last = undefined
    this.reachedMs = undefined
  }

  begin(toMs: number) {
    this.#last = { toMs, at: this.#clock.now() }
  }

  /**
   * Call this with each position that the media engine reports. Returns false for one that can't have been reached since
   * the last jump: if a server refuses a jump, the media engine thinks it has reached the end.
   */
  reach(positionMs: number, rate: number): boolean {
    if (this.#last) {
      const sinceMs = this.#clock.now() - this.#last.at
      if (sinceMs < settlesMs && positionMs > this.#last.toMs + sinceMs * rate + toleranceMs) return false
    }
    this.reachedMs = positionMs
    return true
  }

  /**
   * Jumps until the film is at its start position, six times at most. The media engine was already asked to start there,
   * but some servers only jump at a later attempt.
   */
  async repeat(startMs: number, jump: () => Promise<void>, request: AbortSignal) {
    const isThere = () => Math.abs((this.reachedMs ?? 0) - startMs) <= toleranceMs
    await this.#waitForPosition(request)
    for (let attempt = 0; attempt < 6 && !isThere() && !request.aborted; attempt++) {
      await jump()
      await sleep(this.#clock, 180 + attempt * 120)
    }
  }

  /** Waits until the media engine reports a position, but for 12 s at most: jumping may work even without one. */
  async #waitForPosition(request: AbortSignal) {
    const deadline = this.#clock.now() + 12_000
    while (this.reachedMs === undefined && !request.aborted && this.#clock.now() < deadline) {
      await sleep(this.#clock, 40)
    }
  }
}

/** If a film has played for this long without running out of data, the connection is fast enough for it. */
const fluentMs = 3 * 60_000
const longestSeconds = 10

/**
 * Decides how much of a film to buffer each time it has run out of data. If the connection is too slow for the film, it
 * would otherwise stop every few seconds. With more buffered each time, it stops for longer, but far less often.
 */
export class DataShortages {
  #last?: { at: number; seconds: number }

  /** Call this when the film runs out of data. */
  secondsToBuffer(now: number): number {
    const isAgain = this.#last && now - this.#last.at < fluentMs
    const seconds = isAgain ? Math.min(this.#last!.seconds * 2, longestSeconds) : 1
    this.#last = { at: now, seconds }
    return seconds
  }

  forget() {
    this.#last = undefined
  }
}

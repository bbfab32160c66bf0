/** Something to play that can be read from any position: a film from its provider, or a kept one from disk. */
export interface ByteSource {
  /** Undefined if it isn't known before the end. */
  readonly size?: number
  /** As in the "Content-Type" header. */
  readonly type: string
  /** True if it can only be read from the beginning. */
  readonly hasNoRanges?: boolean
  /**
   * Yields the bytes of a range, piece by piece. The next piece is only fetched when the previous one has been taken,
   * so there is never more than one in memory. The signal is aborted when nobody needs them any more.
   */
  read(range: ByteRange, signal: AbortSignal): AsyncIterable<Uint8Array>
}

/** Both ends are included. Without `end`, the range goes as far as there is data. */
export interface ByteRange {
  start: number
  end?: number
}

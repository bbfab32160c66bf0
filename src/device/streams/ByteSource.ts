/** Something to play whose bytes can be had from any place on: a film from its provider, a kept one from the disk. */
export interface ByteSource {
  /** Undefined when nobody knows it before the end. */
  readonly size?: number
  /** As in the header "Content-Type". */
  readonly type: string
  /** It can only be read from its beginning. */
  readonly hasNoRanges?: boolean
  /**
   * The bytes of a range, piece by piece. The next piece is asked for when the one before has been taken, so no more
   * than one is in memory. The signal tells that nobody wants them any more.
   */
  read(range: ByteRange, signal: AbortSignal): AsyncIterable<Uint8Array>
}

/** Both bytes belong to it. Without an end it goes as far as there is something. */
export interface ByteRange {
  start: number
  end?: number
}

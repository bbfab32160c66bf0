/** Something to play that can be read from any position: a film from its provider, or a downloaded one from disk. */
export interface ByteSource {
  /** In bytes. Undefined if it isn't known in advance. */
  readonly size?: number
  /** As in the "Content-Type" header. */
  readonly type: string
  /**
   * True if a later position can only be reached by reading from the beginning. Players then always receive the whole
   * source.
   */
  readonly hasNoRanges?: boolean
  /**
   * Yields the bytes of a range in chunks. The next chunk is only fetched when the previous one has been taken, so
   * there is never more than one in memory. The signal is aborted when the bytes are no longer needed.
   */
  read(range: ByteRange, signal: AbortSignal): AsyncIterable<Uint8Array>
}

/** Both ends are included. Without `end`, the range goes as far as there is data. */
export interface ByteRange {
  start: number
  end?: number
}

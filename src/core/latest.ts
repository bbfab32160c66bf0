/**
 * Drops stale responses. Begin a turn before a request, and after each `await` check that it is still the latest:
 *
 *     const isWanted = this.#loads.begin()
 *     const epg = await this.#guide.channelEpg(channel, span)
 *     if (!isWanted()) return
 */
export class Latest {
  private turn = 0

  begin(): () => boolean {
    const turn = ++this.turn
    return () => turn === this.turn
  }

  /** Drops all pending responses: call this when the screen closes or shows something else. */
  end(): void {
    this.turn++
  }
}

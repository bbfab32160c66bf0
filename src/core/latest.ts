/**
 * Drops late answers. Begin a turn before a request, and after each `await` check that it is still the latest:
 *
 *     const isWanted = this.guide.begin()
 *     const programmes = await device.guide.programmesOf(channel)
 *     if (!isWanted()) return
 */
export class Latest {
  private turn = 0

  begin(): () => boolean {
    const turn = ++this.turn
    return () => turn === this.turn
  }

  /** Drops all pending answers: the screen or its subject has gone. */
  end(): void {
    this.turn++
  }
}

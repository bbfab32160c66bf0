/**
 * Drops late answers. Whoever asks begins a turn, and after each wait looks whether it is still the latest:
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

  /** Nobody waits any more: the screen has gone, or its subject. */
  end(): void {
    this.turn++
  }
}

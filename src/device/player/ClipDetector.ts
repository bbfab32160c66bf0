/** Connections that end this often after sending data belong to a short clip. */
const clipReconnections = { count: 4, withinMs: 3000 }

/** Recognises a channel whose server only sends a short clip, such as a notice that the channel is off air. */
export class ClipDetector {
  #reconnectedAt: readonly number[] = []
  isClip = false

  /** Call this when the channel's connection has ended and is opened again. */
  reconnected(now: number) {
    const { count, withinMs } = clipReconnections
    this.#reconnectedAt = [...this.#reconnectedAt.filter(at => now - at < withinMs), now]
    if (this.#reconnectedAt.length >= count) this.isClip = true
  }

  /** Call this when another stream is opened. The channel may be back on air when it is next opened. */
  forget() {
    this.#reconnectedAt = []
    this.isClip = false
  }
}

/** Selects the focused group after a short delay, so that scrolling through the groups doesn't load each of them. */
export class PendingGroupSelection {
  private pending: { name: string; index: number } | undefined
  private timer: ReturnType<typeof setTimeout> | undefined
  /** Set while an arrow key is held, to make the delay longer. */
  fast = false

  constructor(private readonly select: (name: string, index: number) => void) {}

  /** Starts the delay for the newly focused group. A group that is still pending is dropped. */
  schedule(name: string, index: number) {
    this.pending = { name, index }
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.commit(), this.fast ? 200 : 120)
  }

  commit() {
    const { pending } = this
    this.cancel()
    if (pending) this.select(pending.name, pending.index)
  }

  cancel() {
    clearTimeout(this.timer)
    this.pending = undefined
    this.fast = false
  }
}

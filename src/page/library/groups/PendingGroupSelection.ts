/** Selects the focused group after a short delay, so that running through the list doesn't load every group. */
export class PendingGroupSelection {
  private pending: { name: string; index: number } | undefined
  private timer: ReturnType<typeof setTimeout> | undefined
  /** Set while an arrow is held: the delay is then longer. */
  fast = false

  constructor(private readonly select: (name: string, index: number) => void) {}

  /** Called when a row gets the focus. */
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

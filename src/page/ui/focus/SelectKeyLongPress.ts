/** For the OK key. */
export const longPressDelayMs = 650
/** For a finger or the mouse. */
export const longTouchDelayMs = 500

/**
 * Tells a short press of OK from a long one: the long action runs when the key has been held long enough,
 * the short one is due on release, and one press never does both.
 */
export class SelectKeyLongPress {
  private held = false
  private fired = false
  private timer: ReturnType<typeof setTimeout> | undefined

  /** Told when the pressed look begins and ends. */
  constructor(
    private readonly showPressed: (pressed: boolean) => void = () => {},
    private readonly delayMs = longPressDelayMs,
  ) {}

  onSelectKeyDown(longAction: () => void): void {
    this.cancel()
    this.held = true
    this.showPressed(true)
    this.timer = setTimeout(() => {
      this.fired = true
      this.showPressed(false)
      longAction()
    }, this.delayMs)
  }

  /** Answers whether the short action is due. */
  onSelectKeyUp(): boolean {
    const due = this.held && !this.fired
    this.cancel()
    return due
  }

  cancel(): void {
    clearTimeout(this.timer)
    if (this.held && !this.fired) this.showPressed(false)
    this.held = false
    this.fired = false
  }
}

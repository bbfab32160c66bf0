/** For the OK key. */
export const longPressDelayMs = 650
/** For a finger or the mouse. */
export const longTouchDelayMs = 500

/** Tells when the key or finger itself moved, however late a busy page hears of it. */
type Moment = Pick<Event, 'timeStamp'>

/**
 * Tells a short press of OK from a long one: the long action runs when the key has been held long enough,
 * the short one is due on release, and one press never does both.
 */
export class SelectKeyLongPress {
  private held: { since: number; longAction: () => void } | undefined
  private timer: ReturnType<typeof setTimeout> | undefined

  /** Told when the pressed look begins and ends. */
  constructor(
    private readonly showPressed: (pressed: boolean) => void = () => {},
    private readonly delayMs = longPressDelayMs,
  ) {}

  onSelectKeyDown(longAction: () => void, { timeStamp }: Moment): void {
    this.cancel()
    this.held = { since: timeStamp, longAction }
    this.showPressed(true)
    // A release that the page was too busy to hear of comes before this.
    this.timer = setTimeout(() => (this.timer = setTimeout(() => this.actOnHold())), this.delayMs)
  }

  /** Answers whether the short action is due. */
  onSelectKeyUp({ timeStamp }: Moment): boolean {
    const isShort = this.held !== undefined && timeStamp - this.held.since < this.delayMs
    if (isShort) this.cancel()
    else this.actOnHold()
    return isShort
  }

  cancel(): void {
    clearTimeout(this.timer)
    if (this.held) this.showPressed(false)
    this.held = undefined
  }

  private actOnHold() {
    const { held } = this
    this.cancel()
    held?.longAction()
  }
}

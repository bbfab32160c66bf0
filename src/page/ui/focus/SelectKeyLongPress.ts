/** How long the OK key must be held. */
export const longPressDelayMs = 650
/** How long a finger or the mouse must be held down. */
export const longTouchDelayMs = 500

/** The time at which the key or finger actually moved. A busy page may receive the event later. */
type Moment = Pick<Event, 'timeStamp'>

/**
 * Distinguishes short from long presses of OK, a finger or the mouse. The long action runs as soon as the press has
 * lasted long enough, the short one on release. A press never triggers both.
 */
export class SelectKeyLongPress {
  private held: { since: number; longAction: () => void } | undefined
  private timer: ReturnType<typeof setTimeout> | undefined

  /** `showPressed` is called when the pressed look begins and ends. */
  constructor(
    private readonly showPressed: (pressed: boolean) => void = () => {},
    private readonly delayMs = longPressDelayMs,
  ) {}

  onSelectKeyDown(longAction: () => void, { timeStamp }: Moment): void {
    this.cancel()
    this.held = { since: timeStamp, longAction }
    this.showPressed(true)
    // The second timer lets a pending release go first, if the page was too busy to receive it.
    this.timer = setTimeout(() => (this.timer = setTimeout(() => this.actOnHold())), this.delayMs)
  }

  /**
   * Returns true after a short press, so that the caller can run the short action. After a long one, runs the long
   * action, unless the timer has already done so.
   */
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

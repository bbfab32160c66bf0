import type { FocusNode, KeyHandler } from '../../ui/focus'
import { forgetLastPress } from '../../ui/focus/dispatch'

/** If a kept key press is older than this, it and all later ones are dropped. */
const patienceMs = 3000

/**
 * Keeps the keys pressed before a page has loaded, and then replays them on its first element, as if the page had
 * loaded sooner.
 */
export class EarlyKeys {
  readonly #page: FocusNode
  #kept: KeyboardEvent[] = []

  constructor(page: FocusNode) {
    this.#page = page
  }

  /** Keeps keys while the empty page itself has the focus. Back and Up leave it immediately. */
  readonly keep: KeyHandler = ({ key, event }) => {
    const isKept = this.#page.hasFocus && key !== 'back' && key !== 'escape' && key !== 'up'
    if (isKept) this.#kept.push(event)
    return isKept
  }

  /** Replays the kept keys. Called when something in the page has received the focus. */
  async press() {
    const kept = this.#kept
    this.#kept = []
    if (kept.length > 0) forgetLastPress()
    for (const event of kept) {
      // Waits until the page has rendered the effect of the previous key. No newer key press can be handled during this
      // wait.
      await Promise.resolve()
      if (performance.now() - event.timeStamp > patienceMs || !this.#page.containsFocus) return
      document.activeElement?.dispatchEvent(new KeyboardEvent(event.type, event))
    }
  }
}

import type { FocusNode, KeyHandler } from '../../ui/focus'
import { forgetLastPress } from '../../ui/focus/dispatch'

/** What was pressed longer ago isn't meant any more. */
const patienceMs = 3000

/**
 * Keys that are pressed before anything of a page is there. They come to what the page then begins with, as if it had
 * been quicker.
 */
export class EarlyKeys {
  readonly #page: FocusNode
  #kept: KeyboardEvent[] = []

  constructor(page: FocusNode) {
    this.#page = page
  }

  /** An empty page holds the focus itself. Back and Up lead out of it at once. */
  readonly keep: KeyHandler = ({ key, event }) => {
    const isKept = this.#page.hasFocus && key !== 'back' && key !== 'escape' && key !== 'up'
    if (isKept) this.#kept.push(event)
    return isKept
  }

  /** Something in the page has got the focus. */
  async press() {
    const kept = this.#kept
    this.#kept = []
    if (kept.length > 0) forgetLastPress()
    for (const event of kept) {
      // What the one before has changed is drawn by then, and no newer key comes in between.
      await Promise.resolve()
      if (performance.now() - event.timeStamp > patienceMs || !this.#page.containsFocus) return
      document.activeElement?.dispatchEvent(new KeyboardEvent(event.type, event))
    }
  }
}

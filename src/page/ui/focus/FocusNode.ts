import { enterScope, isFocusable, isScope } from './scopes'

/** The one request that waits for its target to be drawn. A newer request or a move by the user replaces it. */
let awaited: FocusNode | undefined

/**
 * A place that can hold the focus. A screen makes its nodes and hands each to one `FocusTarget` or `FocusScope`;
 * through the node it can ask for the focus at any time, also before the target is drawn.
 */
export class FocusNode {
  element: HTMLElement | null = null
  /** Draws a target that is not on the page yet, if there is one: lists that draw only what is visible set it. */
  reveal: (() => boolean) | undefined
  private lostFocus = false

  /** The label is stable and ends up in `data-focus`. */
  constructor(readonly label: string) {}

  get canFocus(): boolean {
    return this.element !== null && isFocusable(this.element)
  }

  get hasFocus(): boolean {
    return this.element !== null && document.activeElement === this.element
  }

  /** The focus is here or on something inside. */
  get containsFocus(): boolean {
    return this.element?.contains(document.activeElement) ?? false
  }

  /** Takes the focus now, or as soon as the target is drawn and may have it. A scope hands it on to its last child. */
  focus(): void {
    awaited = this
    settleAwaitedFocus()
  }

  /** Called by the component that draws this node; the answer undoes it. */
  attach(element: HTMLElement): () => void {
    this.element = element
    if (this.lostFocus && document.activeElement === document.body) element.focus({ preventScroll: true })
    this.lostFocus = false
    if (awaited === this) queueMicrotask(settleAwaitedFocus)
    return () => {
      if (this.element !== element) return
      // A redrawn list often hands the node to another element in the same step: the focus then stays.
      this.lostFocus = document.activeElement === element
      this.element = null
      if (this.lostFocus) requestAnimationFrame(() => (this.lostFocus = false))
    }
  }
}

/** Gives the focus to the node that waits for it, if it can take it by now. */
export function settleAwaitedFocus(): boolean {
  if (awaited && !awaited.canFocus) awaited.reveal?.()
  if (!awaited?.canFocus) return false
  const element = awaited.element!
  awaited = undefined
  if (isScope(element)) enterScope(element)
  else element.focus({ preventScroll: true })
  return true
}

export function forgetAwaitedFocus(): void {
  awaited = undefined
}

/** Focus nodes by index for a row, list or grid. The same index always gives the same node. */
export class FocusNodePool {
  private readonly nodes = new Map<number, FocusNode>()
  /** Set by a virtual list: brings the item of an undrawn node onto the page. */
  revealIndex: ((index: number) => boolean) | undefined

  /** Node i is labelled `prefix_i`. With a count, indexes beyond it share the last node. */
  constructor(
    readonly prefix: string,
    private readonly count = Number.POSITIVE_INFINITY,
  ) {}

  nodeAt(index: number): FocusNode {
    const i = Math.max(0, Math.min(Math.trunc(index), this.count - 1))
    let node = this.nodes.get(i)
    if (!node) {
      node = new FocusNode(`${this.prefix}_${i}`)
      node.reveal = () => this.revealIndex?.(i) ?? false
      this.nodes.set(i, node)
    }
    return node
  }
}

let keysPressed = 0
export const countKeyPress = (): number => ++keysPressed

/**
 * Focuses the target once the next frame has drawn what was just changed, and once more should it lose the focus
 * again right away, unless the user has moved it on. When the target can't take it, the fallback does.
 */
export function focusAfterFrame(target: FocusNode, fallback?: FocusNode): void {
  const attempt = () => {
    if (target.containsFocus) return false
    const possible = target.canFocus || target.reveal?.()
    if (possible) target.focus()
    else if (fallback?.canFocus) fallback.focus()
    return possible
  }
  afterFrame(() => {
    const before = keysPressed
    if (attempt()) afterFrame(() => before === keysPressed && attempt())
  })
}

/** Runs when React has drawn pending changes and the browser is about to show them. */
export function afterFrame(action: () => void): void {
  requestAnimationFrame(() => action())
}

import { enterScope, isFocusable, isScope } from './scopes'

/**
 * The node that requested the focus before its target could have it. A newer request replaces it; the user moving the
 * focus cancels it.
 */
let awaited: FocusNode | undefined

/**
 * A place that can have the focus. A screen creates its nodes and passes each to one `FocusTarget` or `FocusScope`.
 * Through the node it can request the focus at any time, even before the target is drawn.
 */
export class FocusNode {
  element: HTMLElement | null = null
  /**
   * Draws this node's target if it isn't on the page yet, and returns whether it exists. Set by lists that only draw
   * what is visible.
   */
  reveal: (() => boolean) | undefined
  private lostFocus = false

  /** The label must be stable; it is also used for `data-focus`. */
  constructor(readonly label: string) {}

  get canFocus(): boolean {
    return this.element !== null && isFocusable(this.element)
  }

  get hasFocus(): boolean {
    return this.element !== null && document.activeElement === this.element
  }

  /** True if this element or anything inside it has the focus. */
  get containsFocus(): boolean {
    return this.element?.contains(document.activeElement) ?? false
  }

  /** Takes the focus now, or as soon as the target can have it. A scope passes it on to its last focused child. */
  focus(): void {
    awaited = this
    settleAwaitedFocus()
  }

  /** Called by the component that draws this node. The returned function detaches the element. */
  attach(element: HTMLElement): () => void {
    this.element = element
    if (this.lostFocus && document.activeElement === document.body) element.focus({ preventScroll: true })
    this.lostFocus = false
    if (awaited === this) queueMicrotask(settleAwaitedFocus)
    return () => {
      if (this.element !== element) return
      // A redrawn list often attaches the node to another element in the same step, which then gets the focus back.
      this.lostFocus = document.activeElement === element
      this.element = null
      if (this.lostFocus) requestAnimationFrame(() => (this.lostFocus = false))
    }
  }
}

/** Focuses the target of the pending request if it can have the focus by now. Returns whether it did. */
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
  /** Set by a virtual list: draws the item of a node that isn't on the page yet. */
  revealIndex: ((index: number) => boolean) | undefined

  /** Node i is labelled `prefix_i`. If there is a count, all higher indexes share the last node. */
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
 * Focuses the target in the next frame, when the latest changes are drawn. Tries once more if the target loses the
 * focus right away, unless the user has pressed a key. If the target can't have the focus, the fallback gets it.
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

/** Runs the action when React has drawn pending changes and the browser is about to show them. */
export function afterFrame(action: () => void): void {
  requestAnimationFrame(() => action())
}

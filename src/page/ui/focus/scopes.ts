import { type Box, type Direction, nearestBox } from './movement'

/** The child that last had the focus, and its last position if it was removed while focused. */
interface Memory {
  element: HTMLElement
  /** The scopes around it, innermost first. */
  around: HTMLElement[]
  box?: Box
}

interface Scope {
  last?: Memory
  /** Lets an arrow key leave the scope if there is no further target inside. */
  open: boolean
}

const scopes = new WeakMap<Element, Scope>()

/** The target that only has the focus by default, so that a later autofocus may take it. */
let unasked: Element | undefined

export function registerScope(element: HTMLElement, open = false): () => void {
  scopes.set(element, { open })
  return () => void scopes.delete(element)
}

export const isScope = (element: Element): boolean => scopes.has(element)

export function scopeAround(element: Element | null): HTMLElement | null {
  let scope = element?.parentElement ?? null
  while (scope && !scopes.has(scope)) scope = scope.parentElement
  return scope
}

export function isFocusable(element: HTMLElement): boolean {
  return element.isConnected && element.closest('[inert]') === null && element.checkVisibility()
}

/** All targets inside a scope that can have the focus, in reading order. */
function targetsIn(scope: Element): HTMLElement[] {
  return [...scope.querySelectorAll<HTMLElement>('[data-focus]')].filter(
    element => !scopes.has(element) && isFocusable(element),
  )
}

/** Records the element as the last focused child of every scope around it. */
export function rememberFocus(element: HTMLElement): void {
  if (scopes.has(element)) return
  if (element !== unasked) unasked = undefined
  const memory: Memory = { element, around: [] }
  for (let scope = scopeAround(element); scope; scope = scopeAround(scope)) {
    scopes.get(scope)!.last = memory
    memory.around.push(scope)
  }
}

/**
 * Records the position of the last focused element, so that its neighbour can take the focus. Call it just before the
 * element is removed from the page.
 */
export function rememberPlace(element: HTMLElement): void {
  const last = scopes.get(scopeAround(element) ?? element)?.last
  if (last?.element === element) last.box = element.getBoundingClientRect()
}

/**
 * True in the TV layout, where something always has the focus. Large windows have this layout, too, even if the device
 * isn't a TV. On phones and tablets nothing has the focus by default: it would be invisible, and a text field would
 * open the keyboard.
 */
export const isTvLayout = () => document.documentElement.dataset.layout === 'tv'

/**
 * Returns the focus to the last focused target of this scope; if that is gone, to the one with the same label or, on
 * the TV, the nearest. On the first visit, focuses the target with autofocus; without one, the first target, but only
 * on the TV or after an arrow key. Otherwise the scope itself takes the focus.
 */
export function enterScope(scope: HTMLElement, byArrow = false): void {
  const targets = targetsIn(scope)
  const last = scopes.get(scope)?.last
  const asked = lastTarget(last, targets) ?? targets.find(target => 'autofocus' in target.dataset)
  const target = asked ?? (byArrow || isTvLayout() ? firstTarget(last, targets) : undefined) ?? scope
  unasked = asked ? undefined : target
  target.focus({ preventScroll: true })
}

function lastTarget(last: Memory | undefined, targets: HTMLElement[]): HTMLElement | undefined {
  if (!last) return undefined
  const { element, box } = last
  return (
    targets.find(target => target === element) ??
    targets.find(target => target.dataset.focus && target.dataset.focus === element.dataset.focus) ??
    // Only on a TV: elsewhere, the nearest target could be a text field, which would open the keyboard.
    (box && isTvLayout() ? closestTo(box, targets) : undefined)
  )
}

/** Focuses a new target with autofocus, unless the viewer has already chosen another. */
export function claimAutofocus(element: HTMLElement): void {
  const active = document.activeElement
  const free = !active || active === document.body || active === unasked || active.contains(element)
  if (free && isFocusable(element)) element.focus({ preventScroll: true })
}

/**
 * Called for each new target without autofocus. On the TV, an empty scope has the focus itself; this moves the focus to
 * one of its new targets in the next frame, when all of them are there.
 */
export function fillEmptyScope(element: HTMLElement): void {
  const scope = document.activeElement as HTMLElement | null
  if (!scope || !scopes.has(scope) || !scope.contains(element) || !isTvLayout()) return
  requestAnimationFrame(() => scope === document.activeElement && enterScope(scope))
}

/**
 * Moves the focus to the nearest target in that direction, and returns that target. The focus leaves the surrounding
 * scope only if that scope is open. If a scope itself has the focus, the focus moves to a target inside.
 */
export function moveFocus(from: HTMLElement, direction: Direction): HTMLElement | undefined {
  if (scopes.has(from)) {
    enterScope(from, true)
    return from === document.activeElement ? undefined : (document.activeElement as HTMLElement)
  }
  for (let scope = scopeAround(from); scope; scope = scopes.get(scope)!.open ? scopeAround(scope) : null) {
    const next = nearestIn(scope, from, direction)
    if (!next) continue
    next.focus({ preventScroll: true })
    return next
  }
  return undefined
}

function nearestIn(scope: HTMLElement, from: HTMLElement, direction: Direction): HTMLElement | undefined {
  const targets = targetsIn(scope).filter(target => !target.contains(from) && !from.contains(target))
  const boxes = targets.map(target => target.getBoundingClientRect())
  return targets[nearestBox(from.getBoundingClientRect(), boxes, direction)]
}

/**
 * The first target, in the same part of the page as the last focused one. If that was removed while a page covered it,
 * nothing else tells where it was.
 */
function firstTarget(last: Memory | undefined, targets: HTMLElement[]): HTMLElement | undefined {
  for (const part of last?.around ?? []) {
    const target = targets.find(target => part.contains(target))
    if (target) return target
  }
  return targets[0]
}

function closestTo(box: Box, targets: HTMLElement[]): HTMLElement | undefined {
  const distances = targets.map(target => {
    const { left, top } = target.getBoundingClientRect()
    return Math.hypot(left - box.left, top - box.top)
  })
  return targets[distances.indexOf(Math.min(...distances))]
}

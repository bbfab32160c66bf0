import { type Box, type Direction, nearestBox } from './movement'

/** The child that had the focus last. It may be redrawn meanwhile, so its label and place are kept too. */
interface Memory {
  element: HTMLElement
  box?: Box
}

interface Scope {
  last?: Memory
  /** An arrow that finds nothing inside goes on outside. */
  open: boolean
}

const scopes = new WeakMap<Element, Scope>()

/** The target that got the focus only because nothing asked for it: a later autofocus may take it over. */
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

/** All places inside a scope that can take the focus, in reading order. */
function targetsIn(scope: Element): HTMLElement[] {
  return [...scope.querySelectorAll<HTMLElement>('[data-focus]')].filter(
    element => !scopes.has(element) && isFocusable(element),
  )
}

/** Every scope around the element will come back to it. */
export function rememberFocus(element: HTMLElement): void {
  if (scopes.has(element)) return
  if (element !== unasked) unasked = undefined
  const memory: Memory = { element }
  for (let scope = scopeAround(element); scope; scope = scopeAround(scope)) scopes.get(scope)!.last = memory
}

/** To be called while the element still stands on the page. */
export function rememberPlace(element: HTMLElement): void {
  const last = scopes.get(scopeAround(element) ?? element)?.last
  if (last?.element === element) last.box = element.getBoundingClientRect()
}

/** On a phone nothing is focused before somebody asks: it would not show, and a text field would call the keyboard. */
export const isTvLayout = () => document.documentElement.dataset.layout === 'tv'

/**
 * Puts the focus where it last was in this scope; if that is gone, on the same label or on what is nearest now;
 * at the first visit on the child that asks for it, else on the first. An empty scope takes the focus itself.
 */
export function enterScope(scope: HTMLElement, byArrow = false): void {
  const targets = targetsIn(scope)
  const asked =
    lastTarget(scopes.get(scope)?.last, targets) ?? targets.find(target => 'autofocus' in target.dataset)
  const target = asked ?? (byArrow || isTvLayout() ? targets[0] : undefined) ?? scope
  unasked = asked ? undefined : target
  target.focus({ preventScroll: true })
}

function lastTarget(last: Memory | undefined, targets: HTMLElement[]): HTMLElement | undefined {
  if (!last) return undefined
  const { element, box } = last
  return (
    targets.find(target => target === element) ??
    targets.find(target => target.dataset.focus && target.dataset.focus === element.dataset.focus) ??
    // On a phone that could be a text field, and call the keyboard.
    (box && isTvLayout() ? closestTo(box, targets) : undefined)
  )
}

/** A target that wants the focus when it appears gets it, unless the viewer has already chosen another. */
export function claimAutofocus(element: HTMLElement): void {
  const active = document.activeElement
  const free = !active || active === document.body || active === unasked || active.contains(element)
  if (free && isFocusable(element)) element.focus({ preventScroll: true })
}

/** On the TV an empty scope holds the focus itself. What appears in it takes over when all of it is there. */
export function fillEmptyScope(element: HTMLElement): void {
  const scope = document.activeElement as HTMLElement | null
  if (!scope || !scopes.has(scope) || !scope.contains(element) || !isTvLayout()) return
  requestAnimationFrame(() => scope === document.activeElement && enterScope(scope))
}

/** Moves the focus to the nearest target in that direction inside the scope; the answer is that target. */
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

function closestTo(box: Box, targets: HTMLElement[]): HTMLElement | undefined {
  const distances = targets.map(target => {
    const { left, top } = target.getBoundingClientRect()
    return Math.hypot(left - box.left, top - box.top)
  })
  return targets[distances.indexOf(Math.min(...distances))]
}

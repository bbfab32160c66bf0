import { type Curve, curves, isMotionReduced, progressOn } from './curves'
import { isKeyHeld } from './heldKey'

export interface ScrollMotion {
  ms?: number
  curve?: Curve
}

interface Move {
  top: number
  left: number
  /** The pending animation frame; undefined if the scroller has jumped to its position. */
  frame?: number
  /** If the next move starts before this time, it jumps instead of being animated. */
  endsAt: number
  isRun: boolean
  /**
   * True until the event handler that started this move has finished. Until then, another call replaces the move
   * instead of counting as the next one, because several parts of a screen may react to one key press.
   */
  isSameStep: boolean
}

const moves = new WeakMap<Element, Move>()

/**
 * Scrolls to a position within a given time. If called again before that time is up, jumps to the new position: a held
 * arrow would otherwise leave the view further behind with every step.
 */
export function animateScrollTo(
  scroller: Element,
  place: { top?: number; left?: number },
  { ms = 180, curve = curves.easeOut }: ScrollMotion = {},
): void {
  const before = moves.get(scroller)
  const from = { top: scroller.scrollTop, left: scroller.scrollLeft }
  const limits = scrollLimits(scroller)
  const goal = scrollGoalOf(scroller)
  const top = clamp(place.top ?? goal.top, limits.top)
  const left = clamp(place.left ?? goal.left, limits.left)
  if (before?.frame && Math.abs(top - before.top) < 1 && Math.abs(left - before.left) < 1) return
  if (before?.frame) cancelAnimationFrame(before.frame)
  moves.delete(scroller)
  if (Math.abs(top - from.top) < 1 && Math.abs(left - from.left) < 1) return

  const start = performance.now()
  const isRun = before ? (before.isSameStep ? before.isRun : start < before.endsAt) : false
  const move: Move = { top, left, endsAt: start + ms, isRun, isSameStep: true }
  moves.set(scroller, move)
  queueMicrotask(() => (move.isSameStep = false))
  if (isRun || isKeyHeld() || ms <= 0 || isMotionReduced()) {
    scroller.scrollTo({ top, left, behavior: 'instant' })
    return
  }

  let last = from
  const step = (now: number) => {
    // If the user scrolls by hand at the same time, the animation ends.
    const moved = Math.abs(scroller.scrollTop - last.top) > 2 || Math.abs(scroller.scrollLeft - last.left) > 2
    if (moved) return void moves.delete(scroller)
    const part = progressOn(curve, (now - start) / ms)
    last = { top: from.top + (top - from.top) * part, left: from.left + (left - from.left) * part }
    scroller.scrollTo({ ...last, behavior: 'instant' })
    if (part < 1) move.frame = requestAnimationFrame(step)
    else moves.delete(scroller)
  }
  move.frame = requestAnimationFrame(step)
}

const gliding = new WeakMap<Element, ReturnType<typeof setTimeout>>()

/**
 * Suspends snapping, which would move the cards at each step of an animation. Returns whether the row normally snaps.
 */
export function pauseSnapping(row: HTMLElement): boolean {
  clearTimeout(gliding.get(row))
  if (getComputedStyle(row).scrollSnapType !== 'none') row.style.scrollSnapType = 'none'
  return row.style.scrollSnapType !== ''
}

/** Scrolls a row to a position, with snapping suspended. */
export function glideTo(row: HTMLElement, left: number, ms: number) {
  pauseSnapping(row)
  animateScrollTo(row, { left }, { ms, curve: curves.easeOutCubic })
  const end = () => row.style.removeProperty('scroll-snap-type')
  gliding.set(row, setTimeout(end, ms + 50))
}

/** The current position, or the destination while scrolling. */
export function scrollGoalOf(scroller: Element): { top: number; left: number } {
  const move = moves.get(scroller)
  return move?.frame ? move : { top: scroller.scrollTop, left: scroller.scrollLeft }
}

const scrollLimits = (scroller: Element) => ({
  top: scroller.scrollHeight - scroller.clientHeight,
  left: scroller.scrollWidth - scroller.clientWidth,
})

const clamp = (value: number, most: number) => Math.max(0, Math.min(value, most))

/** Scrolls all scrollers around the element, so that it is at `alignment` (0 start, 1 end) of their view. */
export function scrollIntoPlace(element: Element, alignment: number, motion?: ScrollMotion): void {
  scrollAround(element, motion, (start, size, view) => start - (view - size) * alignment)
}

/** Scrolls just enough to show the element, with some space for its glow. */
export function keepVisible(element: Element, motion?: ScrollMotion): void {
  scrollAround(element, motion, (start, size, view, goal) => {
    const from = start - glowRoom
    const to = start + size + glowRoom
    const fits = to - from <= view
    if (fits) return Math.min(from, Math.max(goal, to - view))
    // The element is larger than its view, so any part of it will do.
    return Math.max(from, Math.min(goal, to - view))
  })
}

const glowRoom = 16

type Placing = (start: number, size: number, view: number, goal: number) => number

function scrollAround(element: Element, motion: ScrollMotion | undefined, place: Placing): void {
  const box = element.getBoundingClientRect()
  // How far the inner scrollers will have moved the element by the time they stop.
  const shift = { top: 0, left: 0 }
  for (let scroller = element.parentElement; scroller; scroller = scroller.parentElement) {
    const limits = scrollLimits(scroller)
    const across = limits.left > 1
    const down = limits.top > 1
    if (!across && !down) continue
    const { overflowX, overflowY, scrollPaddingBottom } = getComputedStyle(scroller)
    const view = scroller.getBoundingClientRect()
    const goal = scrollGoalOf(scroller)
    const next: { top?: number; left?: number } = {}
    if (down && scrolls(overflowY)) {
      const start = box.top - view.top + scroller.scrollTop + shift.top
      const height = scroller.clientHeight - (Number.parseFloat(scrollPaddingBottom) || 0)
      next.top = clamp(place(start, box.height, height, goal.top), limits.top)
      shift.top += scroller.scrollTop - next.top
    }
    if (across && scrolls(overflowX)) {
      const start = box.left - view.left + scroller.scrollLeft + shift.left
      next.left = clamp(place(start, box.width, scroller.clientWidth, goal.left), limits.left)
      shift.left += scroller.scrollLeft - next.left
    }
    if (next.top !== undefined || next.left !== undefined) animateScrollTo(scroller, next, motion)
  }
}

const scrolls = (overflow: string) => overflow === 'auto' || overflow === 'scroll'

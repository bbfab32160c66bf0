import { glideTo, scrollGoalOf } from '../motion'

/** An element is only a row if its content sticks out by more than this: even a page may be slightly too wide. */
const leastPx = 8

const scrollers = {
  x: (each: Element) => each.scrollWidth > each.clientWidth + leastPx && getComputedStyle(each).overflowX,
  y: (each: Element) => each.scrollHeight > each.clientHeight + 1 && getComputedStyle(each).overflowY,
}

/** The nearest element, from `start` outwards, that scrolls along this axis: a row for x, a page for y. */
export function scrollerAround(start: Element, axis: 'x' | 'y'): HTMLElement | undefined {
  for (let each: Element | null = start; each; each = each.parentElement) {
    const overflow = scrollers[axis](each)
    if (each instanceof HTMLElement && (overflow === 'auto' || overflow === 'scroll')) return each
  }
  return undefined
}

/** The bounding boxes of a row's cards. Skips the extra element that virtual lists have around their cards. */
export function cardsOf(row: HTMLElement): DOMRect[] {
  let box: Element = row
  while (box.childElementCount === 1) box = box.firstElementChild!
  return [...box.children].map(card => card.getBoundingClientRect())
}

const turnMs = 350

/** Scrolls to the next or previous cards, including the one that was cut off. */
export function turnRow(row: HTMLElement, forward: boolean) {
  // Two clicks mean two pages, even while the first one is still scrolling in.
  const from = scrollGoalOf(row).left
  const view = row.getBoundingClientRect()
  view.x += from - row.scrollLeft
  const inset = Number.parseFloat(getComputedStyle(row).paddingLeft) || 12
  const cards = cardsOf(row)
  const next = forward
    ? cards.find(({ left, right }) => right > view.right + 1 && left > view.left + inset + 1)
    : cards.findLast(({ left, right }) => left < view.left - 1 && right < view.right - inset - 1)
  const way = next
    ? forward
      ? next.left - view.left - inset
      : next.right - view.right + inset
    : (forward ? 0.9 : -0.9) * view.width
  glideTo(row, from + way, turnMs)
}

export type Direction = 'up' | 'down' | 'left' | 'right'

export interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

/** Boxes may overlap a little (borders, glow, scale) and still count as side by side. */
const overlapTolerance = 4

/**
 * Converts a box to coordinates relative to a direction: `near` and `far` increase in that direction, and `start` and
 * `end` lie across it.
 */
function towards(direction: Direction, { left, top, right, bottom }: Box) {
  switch (direction) {
    case 'right':
      return { near: left, far: right, start: top, end: bottom }
    case 'left':
      return { near: -right, far: -left, start: top, end: bottom }
    case 'down':
      return { near: top, far: bottom, start: left, end: right }
    case 'up':
      return { near: -bottom, far: -top, start: left, end: right }
  }
}

/**
 * Index of the box that a viewer would expect in that direction, or -1. Boxes in line with the current one come first,
 * nearest first; then those at the side, where sideways distance counts double.
 */
export function nearestBox(from: Box, boxes: readonly Box[], direction: Direction): number {
  const here = towards(direction, from)
  const middle = (here.start + here.end) / 2
  let best = -1
  let bestScore = Number.POSITIVE_INFINITY
  boxes.forEach((box, index) => {
    const there = towards(direction, box)
    const ahead = there.near >= here.far - overlapTolerance && there.far > here.far
    if (!ahead) return
    const distance = Math.max(0, there.near - here.far)
    const aside = Math.max(there.start - here.end, here.start - there.end, 0)
    const offCentre = Math.abs((there.start + there.end) / 2 - middle)
    const inLine = Math.min(there.end, here.end) - Math.max(there.start, here.start) > overlapTolerance
    const score = inLine ? distance + offCentre / 1000 : 100_000 + distance + 2 * aside + offCentre / 1000
    if (score < bestScore) {
      bestScore = score
      best = index
    }
  })
  return best
}

import type { Direction } from '../focus/movement'

export interface GridShape {
  count: number
  /** Cells in one line: the columns of a grid, 1 in a list. */
  across: number
  /** True if the lines are columns, from left to right, instead of rows. */
  horizontal?: boolean
}

/** The index that an arrow leads to from `index`, or 'edge' if it leaves the grid. */
export function gridMove(index: number, direction: Direction, shape: GridShape): number | 'edge' {
  const { count, across, horizontal = false } = shape
  const alongAxis = horizontal === (direction === 'left' || direction === 'right')
  const forward = direction === 'right' || direction === 'down'
  if (!alongAxis) {
    const place = index % across
    if (forward ? place === across - 1 : place === 0) return 'edge'
    // In a short last line, Right stays on the last cell, which isn't at the edge of the grid.
    return Math.min(index + (forward ? 1 : -1), count - 1)
  }
  const next = index + (forward ? across : -across)
  if (next < 0) return 'edge'
  if (next < count) return next
  const isLastLine = Math.floor(index / across) === Math.floor((count - 1) / across)
  return isLastLine ? 'edge' : count - 1
}

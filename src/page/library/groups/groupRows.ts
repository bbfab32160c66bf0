/** Height of each group row in pixels. All are equal, so that a row's position can be calculated from its index. */
export const rowExtent = 38

/** Scroll position at which the row and both its neighbours are fully visible; undefined if they already are. */
export function groupRowScrollGoal(row: number, offset: number, viewHeight: number): number | undefined {
  const top = rowExtent * row
  if (top < offset + rowExtent) return Math.max(0, top - rowExtent)
  if (top + rowExtent > offset + viewHeight - rowExtent) return top + 2 * rowExtent - viewHeight
  return undefined
}

const heldPaceMs = 85
const leap = 10

/**
 * Decides how many rows an arrow key moves through the groups. A held key soon moves ten rows at a time, to cross
 * hundreds of groups in seconds.
 */
export class GroupRowPace {
  private lastMove = 0
  private repeats = 0

  /** True while an arrow is held. */
  get isFast(): boolean {
    return this.repeats > 0
  }

  /** True while a held arrow leaps, which is too fast for smooth scrolling. */
  get isLeaping(): boolean {
    return this.repeats > 3
  }

  /** Rows to move for this press; 0 if a held key repeats too fast. */
  stepFor(repeated: boolean, now = performance.now()): number {
    if (repeated && now - this.lastMove < heldPaceMs) return 0
    this.repeats = repeated ? this.repeats + 1 : 0
    this.lastMove = now
    return this.isLeaping ? leap : 1
  }
}

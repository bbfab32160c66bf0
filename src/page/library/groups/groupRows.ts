/** Height of one group's slot, the same for all, so that positions follow from the index alone. */
export const rowExtent = 38

/** Scroll position that shows a row and the whole one next to it; undefined if both are visible already. */
export function groupRowScrollGoal(row: number, offset: number, viewHeight: number): number | undefined {
  const top = rowExtent * row
  if (top < offset + rowExtent) return Math.max(0, top - rowExtent)
  if (top + rowExtent > offset + viewHeight - rowExtent) return top + 2 * rowExtent - viewHeight
  return undefined
}

const heldPaceMs = 85
const leap = 10

/** How far an arrow moves through the groups. If held, it starts to leap, to cross hundreds of groups in seconds. */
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

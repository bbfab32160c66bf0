/** Height of one group's slot: places in the list follow from the index alone. */
export const rowExtent = 38

/** Where to scroll so that a row stands in view with one whole row beside it; nothing when it does. */
export function groupRowScrollGoal(row: number, offset: number, viewHeight: number): number | undefined {
  const top = rowExtent * row
  if (top < offset + rowExtent) return Math.max(0, top - rowExtent)
  if (top + rowExtent > offset + viewHeight - rowExtent) return top + 2 * rowExtent - viewHeight
  return undefined
}

const heldPaceMs = 85
const leap = 10

/** How far an arrow moves through the groups: held on, it begins to leap, so that hundreds are crossed in seconds. */
export class GroupRowPace {
  private lastMove = 0
  private repeats = 0

  /** The arrow is held. */
  get isFast(): boolean {
    return this.repeats > 0
  }

  /** The arrow leaps: there is no time for a gentle scroll. */
  get isLeaping(): boolean {
    return this.repeats > 3
  }

  /** Rows for this press; 0 while a held key is ahead of its pace. */
  stepFor(repeated: boolean, now = performance.now()): number {
    if (repeated && now - this.lastMove < heldPaceMs) return 0
    this.repeats = repeated ? this.repeats + 1 : 0
    this.lastMove = now
    return this.isLeaping ? leap : 1
  }
}

/** Height of one group's slot: places in the list follow from the index alone. */
export const rowExtent = 38

/** Where to scroll so that a row stands in view with one whole row beside it; nothing when it does. */
export function groupRowScrollGoal(row: number, offset: number, viewHeight: number): number | undefined {
  const top = rowExtent * row
  if (top < offset + rowExtent) return Math.max(0, top - rowExtent)
  if (top + rowExtent > offset + viewHeight - rowExtent) return top + 2 * rowExtent - viewHeight
  return undefined
}

/**
 * Applies the user's new order of the visible groups to the order of all groups. The visible ones are now together
 * where the first of them was, and the hidden ones keep their order around them.
 */
export function mergeReorderedGroups(full: readonly string[], reordered: readonly string[]): string[] {
  const first = full.findIndex(name => reordered.includes(name))
  if (first < 0) return [...full, ...reordered]
  const others = full.slice(first).filter(name => !reordered.includes(name))
  return [...full.slice(0, first), ...reordered, ...others]
}

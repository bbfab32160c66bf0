/**
 * Applies the user's new order of the visible groups to the order of all groups. Puts the visible ones together where
 * the first of them was. The hidden ones keep their order around them.
 */
export function mergeReorderedGroups(full: readonly string[], reordered: readonly string[]): string[] {
  const first = full.findIndex(name => reordered.includes(name))
  if (first < 0) return [...full, ...reordered]
  const others = full.slice(first).filter(name => !reordered.includes(name))
  return [...full.slice(0, first), ...reordered, ...others]
}

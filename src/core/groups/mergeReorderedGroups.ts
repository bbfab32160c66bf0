/**
 * The user's order of all groups, after the visible ones were reordered: those are now together where the first of them
 * was, and the others keep their order around them.
 */
export function mergeReorderedGroups(full: readonly string[], reordered: readonly string[]): string[] {
  const first = full.findIndex(name => reordered.includes(name))
  if (first < 0) return [...full, ...reordered]
  const others = full.slice(first).filter(name => !reordered.includes(name))
  return [...full.slice(0, first), ...reordered, ...others]
}

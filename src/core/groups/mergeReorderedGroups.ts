/**
 * The user's order of all groups, after those in sight were put in another order: they stand together where the first of
 * them stood, and the others around them stay as they were.
 */
export function mergeReorderedGroups(full: readonly string[], reordered: readonly string[]): string[] {
  const first = full.findIndex(name => reordered.includes(name))
  if (first < 0) return [...full, ...reordered]
  const others = full.slice(first).filter(name => !reordered.includes(name))
  return [...full.slice(0, first), ...reordered, ...others]
}

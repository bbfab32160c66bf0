import type { GroupPatterns } from './prefixFilter'

/** What happens to the groups with a prefix: "include" shows only those, "exclude" hides them. */
export type GroupPatternMode = 'none' | 'include' | 'exclude'

const isSame = (pattern: string) => (other: string) => other.toLowerCase() === pattern.toLowerCase()

export function patternModeOf({ include, exclude }: GroupPatterns, pattern: string): GroupPatternMode {
  if (include.some(isSame(pattern))) return 'include'
  return exclude.some(isSame(pattern)) ? 'exclude' : 'none'
}

/**
 * Puts the pattern at the end of the list for this mode, in the given spelling, and removes it from the other list.
 * "none" removes it from both.
 */
export function withPatternMode(
  { include, exclude }: GroupPatterns,
  pattern: string,
  mode: GroupPatternMode,
): GroupPatterns {
  const others = (patterns: readonly string[]) => patterns.filter(other => !isSame(pattern)(other))
  return {
    include: mode === 'include' ? [...others(include), pattern] : others(include),
    exclude: mode === 'exclude' ? [...others(exclude), pattern] : others(exclude),
  }
}

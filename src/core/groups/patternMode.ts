import type { GroupPatterns } from './prefixFilter'

/** Whether only the groups with a prefix are shown, or they are hidden, or neither. */
export type GroupPatternMode = 'none' | 'include' | 'exclude'

const isSame = (pattern: string) => (other: string) => other.toLowerCase() === pattern.toLowerCase()

export function patternModeOf({ include, exclude }: GroupPatterns, pattern: string): GroupPatternMode {
  if (include.some(isSame(pattern))) return 'include'
  return exclude.some(isSame(pattern)) ? 'exclude' : 'none'
}

/** Puts the pattern, as spelled here, at the end of one list or in neither. */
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

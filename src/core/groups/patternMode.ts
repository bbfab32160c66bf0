import type { GroupPatterns } from './prefixFilter'

/** Whether the groups of a prefix are shown alone, hidden, or neither. */
export type GroupPatternMode = 'none' | 'include' | 'exclude'

const isSame = (pattern: string) => (other: string) => other.toLowerCase() === pattern.toLowerCase()

export function patternModeOf({ include, exclude }: GroupPatterns, pattern: string): GroupPatternMode {
  if (include.some(isSame(pattern))) return 'include'
  return exclude.some(isSame(pattern)) ? 'exclude' : 'none'
}

/** The pattern stands in one of the lists at most, at its end, as it is written here. */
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

import type { GroupPatterns } from '../../core/groups/prefixFilter'

const excludedPatternLabel = (pattern: string) => `¬${pattern}`

/** "ES · MX · ¬XXX"; from four patterns on the first two and how many there are besides. */
export function groupFiltersSummary({ include, exclude }: GroupPatterns): string {
  const entries = [...include, ...exclude.map(excludedPatternLabel)]
  if (entries.length <= 3) return entries.join(' · ')
  return `${entries.slice(0, 2).join(' · ')} +${entries.length - 2}`
}

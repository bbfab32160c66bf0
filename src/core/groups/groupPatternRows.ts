import { countGroupsWithPrefix, groupPrefixOf } from './prefixFilter'

/** A prefix as a row in the filter manager. */
export interface PrefixCount {
  pattern: string
  /** Number of groups with this prefix. */
  count: number
}

const byCountThenText = (a: PrefixCount, b: PrefixCount) => {
  const [textA, textB] = [a.pattern.toLowerCase(), b.pattern.toLowerCase()]
  return b.count - a.count || (textA < textB ? -1 : textA > textB ? 1 : 0)
}

/** The prefixes that several groups share, spelled as in the first of them. */
export function repeatedGroupPrefixes(groupNames: readonly string[]): PrefixCount[] {
  const found = new Map<string, PrefixCount>()
  for (const name of groupNames) {
    const pattern = groupPrefixOf(name)
    if (!pattern) continue
    const known = found.get(pattern.toLowerCase())
    if (known) known.count++
    else found.set(pattern.toLowerCase(), { pattern, count: 1 })
  }
  return [...found.values()].filter(({ count }) => count >= 2).sort(byCountThenText)
}

/** The rows of the filter manager: prefixes that several groups share, and those that the user already filters by. */
export function buildGroupPatternRows(
  groupNames: readonly string[],
  storedPatterns: readonly string[],
): PrefixCount[] {
  const rows = new Map(repeatedGroupPrefixes(groupNames).map(row => [row.pattern.toLowerCase(), row]))
  for (const pattern of storedPatterns) {
    const key = pattern.toLowerCase()
    if (key && !rows.has(key)) rows.set(key, { pattern, count: countGroupsWithPrefix(pattern, groupNames) })
  }
  return [...rows.values()].sort(byCountThenText)
}

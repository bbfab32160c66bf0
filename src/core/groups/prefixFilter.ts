/** Prefixes of the groups to show (all groups if there are none) and of those to hide. */
export interface GroupPatterns {
  include: readonly string[]
  exclude: readonly string[]
}

/**
 * The label in front of a group's name: "ES" in "ES| Noticias", "ES - Cine" or "ES: Cine"; or else its first word. If
 * the name begins with a separator, as in "|ES| Noticias", the whole name.
 */
export function groupPrefixOf(groupName: string): string {
  const name = groupName.trim()
  return /^[^\s|\-:·.]+/.exec(name)?.[0] ?? name
}

export function normalizedGroupPrefix(groupName: string): string {
  return groupPrefixOf(groupName).toLowerCase()
}

export function filterGroupNamesByPrefix(groupNames: readonly string[], patterns: GroupPatterns): string[] {
  const include = new Set(patterns.include.map(pattern => pattern.toLowerCase()))
  const exclude = new Set(patterns.exclude.map(pattern => pattern.toLowerCase()))
  return groupNames.filter(name => {
    const prefix = normalizedGroupPrefix(name)
    return (include.size === 0 || include.has(prefix)) && !exclude.has(prefix)
  })
}

export function countGroupsWithPrefix(pattern: string, groupNames: readonly string[]): number {
  if (!pattern.trim()) return 0
  const prefix = pattern.toLowerCase()
  return groupNames.filter(name => normalizedGroupPrefix(name) === prefix).length
}

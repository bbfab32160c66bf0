import type { StreamItem } from '../../core/catalog'

export interface ResultGroup {
  /** May be empty. */
  name: string
  items: StreamItem[]
}

/** Groups search results as in the lists, with the groups of the best results first. */
export function groupResults(
  items: readonly StreamItem[],
  nameOf = ({ categoryName }: StreamItem) => categoryName,
): ResultGroup[] {
  const groups = new Map<string, ResultGroup>()
  for (const item of items) {
    const name = nameOf(item)
    const group = groups.get(name) ?? { name, items: [] }
    group.items.push(item)
    groups.set(name, group)
  }
  return [...groups.values()]
}

import type { StreamItem } from '../../core/catalog'

export interface ResultGroup {
  /** Can be an empty string. */
  name: string
  items: StreamItem[]
}

/** Groups search results by category. The categories of the best results come first. */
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

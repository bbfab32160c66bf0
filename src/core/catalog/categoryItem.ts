import type { StreamType } from './streamItem'

/** One group of a provider and kind. */
export interface CategoryItem {
  id: number
  providerId: number
  type: StreamType
  name: string
  itemCount: number
}

/** The order of group names wherever they are sorted. */
export function compareIgnoreCase(a: string, b: string): number {
  const [first, second] = [a.toLowerCase(), b.toLowerCase()]
  return first < second ? -1 : first > second ? 1 : 0
}

import type { StreamType } from './streamItem'

/** A stored group of channels, films or series. The player itself only reads the names; the count is always 0. */
export interface CategoryItem {
  id: number
  providerId: number
  type: StreamType
  name: string
  itemCount: number
}

/** For `sort`: compares character codes, ignoring case. Names that start with an accented letter come after "z". */
export function compareIgnoreCase(a: string, b: string): number {
  const [first, second] = [a.toLowerCase(), b.toLowerCase()]
  return first < second ? -1 : first > second ? 1 : 0
}

import type { StreamType } from './streamItem'

/** One group of a provider and kind. */
export interface CategoryItem {
  id: number
  providerId: number
  type: StreamType
  name: string
  itemCount: number
}

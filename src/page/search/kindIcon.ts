import type { StreamType } from '../../core/catalog'
import type { IconName } from '../ui/icons/icons'

/** Stands for the missing picture of a result. */
export const kindIcon = (type: StreamType): IconName =>
  type === 'live' ? 'live' : type === 'movie' ? 'movie' : 'series'

import type { StreamType } from '../../core/catalog'
import type { IconName } from '../ui/icons/icons'

/** The icon shown for results without a picture. */
export const kindIcon = (type: StreamType): IconName =>
  type === 'live' ? 'live' : type === 'movie' ? 'movie' : 'series'

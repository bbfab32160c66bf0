/*
 * Maps a stream type to its icon; whatever is neither live nor a film counts as a series.
 */
import type { StreamType } from '../../core/catalog'
import type { IconName } from '../ui/icons/icons'

export const kindIcon = (type: StreamType): IconName =>
  type === 'live' ? 'live' : type === 'movie' ? 'movie' : 'series'

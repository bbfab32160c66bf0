import { type StreamItem, streamItemKey } from '../../core/catalog'
import { groupZapList } from '../discovery/groupZapList'
import type { CatalogScreenState } from '../library/phone/CatalogScreenState'
import type { ChannelZapList } from '../player/startPlayback'
import type { AppObjects } from '../window/AppObjects'
import { growingZapList } from './growingZapList'

/**
 * The channels to zap through when the player opens above a channel screen: those that the screen shows. If the channel
 * isn't among them, for example because it was found with a search that has ended, its group instead: loading a long
 * list as far as the channel can take seconds.
 */
export function zapListFor(
  app: Pick<AppObjects, 'catalog' | 'device'>,
  screen: CatalogScreenState,
  channel: StreamItem,
): ChannelZapList {
  const label = screen.view === 'favorites' ? 'FAVORITOS' : screen.group
  const shown = screen.showsRecents
    ? { channels: screen.items, label }
    : growingZapList(screen.section, { label })
  const key = streamItemKey(channel)
  const isShown = shown.channels.some(other => streamItemKey(other) === key)
  return (!isShown && groupZapList(app, channel)) || shown
}

import type { StreamItem } from '../../core/catalog'
import { openTitleDetails } from '../details/openTitleDetails'
import { type ChannelZapList, startPlayback } from '../player/startPlayback'
import type { AppObjects } from '../window/AppObjects'
import { groupZapList } from './groupZapList'

interface OpenOptions {
  /** The channels to zap through; by default those of the item's group. */
  channelList?: ChannelZapList
  /** Whether a channel is added to the recently watched ones. */
  entersHistory?: boolean
  /** On the TV, leaving a film returns to the calling screen instead of to the films section. */
  returnsToOpener?: boolean
}

/**
 * Opens a search result from the user's lists: a channel or film in the player, a series on its page. Asks whether to
 * resume a film in progress: starting over would lose the viewer's position. Resolves when the player or page is closed.
 */
export async function openCatalogItem(
  app: AppObjects,
  item: StreamItem,
  { channelList, entersHistory = true, returnsToOpener }: OpenOptions = {},
): Promise<void> {
  if (item.type === 'series') return openTitleDetails(item)
  if (item.type === 'live') {
    const zapList = channelList ?? groupZapList(app, item)
    await startPlayback(app, { type: 'live', channel: item, zapList }, { entersHistory })
  } else {
    await startPlayback(app, { type: 'movie', film: item }, { entersHistory: false, returnsToOpener })
  }
}

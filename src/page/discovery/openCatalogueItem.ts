import { observable, runInAction } from 'mobx'
import { findProviderForItem, type StreamItem } from '../../core/catalogue'
import { openTitleDetails } from '../details/openTitleDetails'
import { type ChannelZapList, startPlayback } from '../player/startPlayback'
import type { AppObjects } from '../window/AppObjects'

/** More channels than anybody zaps through. */
const mostChannels = 2000

interface OpenOptions {
  /** The channels among which the item was found; without them the viewer zaps through its group. */
  channelList?: ChannelZapList | undefined
  /** Whether a channel is then among those watched last. */
  entersHistory?: boolean
}

/**
 * Opens what a search has found in the user's lists: a channel and a film (from its start) in the player, a series on its
 * page. Resolves when that is closed again.
 */
export async function openCatalogueItem(
  app: AppObjects,
  item: StreamItem,
  { channelList, entersHistory = true }: OpenOptions = {},
): Promise<void> {
  if (item.type === 'series') return openTitleDetails(app, item)
  if (item.type === 'live') {
    const zapList = channelList ?? groupZapList(app, item)
    await startPlayback(app, { type: 'live', channel: item, zapList }, { entersHistory })
  } else {
    await startPlayback(app, { type: 'movie', film: item }, { from: 'start', entersHistory: false })
  }
}

/** The channels of the item's group, of whichever list. They come while the item plays already. */
export function groupZapList(
  { catalog, device }: Pick<AppObjects, 'catalog' | 'device'>,
  item: StreamItem,
): ChannelZapList | undefined {
  const group = item.categoryName.trim()
  const providerId = findProviderForItem(catalog.providers, item)?.id
  if (item.type !== 'live' || !group || providerId === undefined) return undefined
  const channels = observable.box<readonly StreamItem[]>([item], { deep: false })
  const page = { providerId, type: 'live', group, limit: mostChannels } as const
  void device.data.findStreamsPage(page).then(
    found => found.length > 0 && runInAction(() => channels.set(found)),
    () => {},
  )
  return {
    label: group,
    get channels() {
      return channels.get()
    },
  }
}

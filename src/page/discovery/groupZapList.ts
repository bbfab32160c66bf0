import { observable, runInAction } from 'mobx'
import { findProviderForItem, type StreamItem } from '../../core/catalog'
import type { ChannelZapList } from '../player/startPlayback'
import type { AppObjects } from '../window/AppObjects'

/**
 * How many channels of a group are loaded at most. Some playlists have only one group; loading 20,000 channels takes about
 * half a second.
 */
const mostChannels = 20_000

/**
 * The channels of a channel's group, for zapping. At first there is only the channel itself; the others load while it
 * plays.
 */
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

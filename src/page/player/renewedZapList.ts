import { observable, reaction, runInAction } from 'mobx'
import type { StreamItem } from '../../core/catalog'
import { log } from '../../core/log'
import type { AppObjects } from '../window/AppObjects'
import type { ChannelZapList } from './playback/playerInput'

type Channels = readonly StreamItem[]

/**
 * Returns the list with the current addresses of its channels: an import may change them while the player is open, or may
 * have done so since the list was loaded. Only for lists without `loadMore`; the others are reloaded anyway.
 */
export function renewedZapList(
  { catalog, device }: Pick<AppObjects, 'catalog' | 'device'>,
  list: ChannelZapList,
): ChannelZapList & Disposable {
  const renewed = observable.box<{ from: Channels; channels: Channels } | undefined>(undefined, {
    deep: false,
  })
  const renew = async () => {
    const from = list.channels
    const today = await device.data.findItemsToday(from)
    const channels = from.map((channel, index) => today[index] ?? channel)
    runInAction(() => renewed.set({ from, channels }))
  }
  const stop = reaction(
    () => catalog.edition,
    () => void renew().catch(error => log.warn('[startPlayback] channels:', error)),
    { fireImmediately: true },
  )
  return {
    label: list.label,
    favoriteGroups: list.favoriteGroups,
    get channels() {
      const latest = renewed.get()
      return latest?.from === list.channels ? latest.channels : list.channels
    },
    [Symbol.dispose]: stop,
  }
}

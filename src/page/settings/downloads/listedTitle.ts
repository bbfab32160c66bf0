import { type DownloadAsset, keptSeasons } from '../../../core/downloads/downloadAsset'
import { itemOfDownload } from '../../../core/downloads/movedDownload'
import type { Playable } from '../../player/startPlayback'
import type { AppObjects } from '../../window/AppObjects'

/**
 * Returns the download in the form in which its own page plays it: it then resumes, and the next downloaded episode
 * follows. The device still reads the downloaded file. Undefined if the title is no longer in its list.
 */
export async function listedTitle(
  { device, downloads }: Pick<AppObjects, 'device' | 'downloads'>,
  asset: DownloadAsset,
): Promise<Playable | undefined> {
  const { providerId, episode } = asset
  const listed = itemOfDownload(asset)
  if (!listed || providerId === null) return undefined
  const [item] = await device.data.getStreamsInKeySet(providerId, [listed.url])
  if (!item || !episode) return item && { type: 'movie', film: item }
  const { seriesKey, seasonKey, id } = episode
  const seasons = keptSeasons(downloads.newestFirst, seriesKey)
  const index = seasons[seasonKey]?.findIndex(kept => kept.id === id) ?? -1
  return index < 0 ? undefined : { type: 'episode', series: item, seasons, seasonKey, index, isPartial: true }
}

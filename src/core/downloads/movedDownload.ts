import { placeInAccount } from '../addresses/accounts'
import { buildEpisodeUrl, parseXtreamSeriesUrl } from '../addresses/seriesAddress'
import type { RememberedItem, SeriesEpisode, StreamItem } from '../catalog'
import { episodeToday, type Seasons } from '../player/episodes'
import type { DownloadAsset, KeptEpisode } from './downloadAsset'

const dash = ' — '

export const episodeName = (series: string, episode: Pick<SeriesEpisode, 'title'>) =>
  series + dash + episode.title

/** What its list has of it: the film or, of an episode, the series. Old records of episodes don't know theirs. */
export function itemOfDownload({
  title,
  sourceUrl: url,
  streamType,
  episode,
}: DownloadAsset): RememberedItem | undefined {
  if (episode) return { url: episode.seriesKey, name: title.split(dash)[0]!, type: 'series' }
  return streamType === 'movie' ? { url, name: title, type: 'movie' } : undefined
}

type Place = Pick<DownloadAsset, 'title' | 'sourceUrl' | 'episode'>

/** Where a download is from once its item is elsewhere. */
export function movedDownload(asset: DownloadAsset, { url, name }: Pick<StreamItem, 'url' | 'name'>): Place {
  const { assetId, episode } = asset
  if (!episode) return { title: name, sourceUrl: url, episode }
  // With another number a series has other episodes: until it tells them, no other one may be taken for this one.
  const isSameSeries = placeInAccount(url) === placeInAccount(episode.seriesKey)
  return placeOf(asset, { ...episode, seriesKey: url, id: isSameSeries ? episode.id : assetId }, name)
}

/** The same for an episode once its series has told all of them. Undefined when it is where it was. */
export function toldEpisode(asset: DownloadAsset, seasons: Seasons): Place | undefined {
  const { episode, title } = asset
  if (!episode) return undefined
  const { id, containerExtension, seasonKey } = episode
  const told = episodeToday(seasons[seasonKey] ?? [], episode)
  if (!told || (told.id === id && told.containerExtension === containerExtension)) return undefined
  return placeOf(asset, { ...told, seriesKey: episode.seriesKey, seasonKey }, title.split(dash)[0]!)
}

function placeOf({ sourceUrl }: DownloadAsset, episode: KeptEpisode, series: string): Place {
  const address = parseXtreamSeriesUrl(episode.seriesKey)
  return {
    title: episodeName(series, episode),
    sourceUrl: address ? buildEpisodeUrl(address, episode.id, episode.containerExtension) : sourceUrl,
    episode,
  }
}

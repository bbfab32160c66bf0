import { placeInAccount } from '../addresses/accounts'
import { buildEpisodeUrl, parseXtreamSeriesUrl } from '../addresses/seriesAddress'
import type { RememberedItem, SeriesEpisode, StreamItem } from '../catalog'
import { episodeToday, type Seasons } from '../player/episodes'
import type { DownloadAsset, KeptEpisode } from './downloadAsset'

const dash = ' — '

export const episodeName = (series: string, episode: Pick<SeriesEpisode, 'title'>) =>
  series + dash + episode.title

/**
 * Splits a download's title into the names of a series and its episode, which may both contain a dash. A film has only
 * one name.
 */
export function namesInDownload({
  title,
  streamType,
  episode,
}: Pick<DownloadAsset, 'title' | 'streamType' | 'episode'>): [name: string, episode?: string] {
  if (streamType !== 'series') return [title]
  const known = episode ? title.lastIndexOf(dash + episode.title) : -1
  const end = known < 0 ? title.indexOf(dash) : known
  return end < 0 ? [title] : [title.slice(0, end), title.slice(end + dash.length)]
}

/**
 * The catalog item of a download: the film, or the episode's series. Undefined for old episode records, which don't
 * store their series.
 */
export function itemOfDownload(asset: DownloadAsset): RememberedItem | undefined {
  const { sourceUrl, streamType, episode } = asset
  const [name] = namesInDownload(asset)
  if (episode) return { url: episode.seriesKey, name, type: 'series' }
  return streamType === 'movie' ? { url: sourceUrl, name, type: 'movie' } : undefined
}

type Place = Pick<DownloadAsset, 'title' | 'sourceUrl' | 'episode'>

/** A download's new title, address and episode after its item's name or address has changed. */
export function movedDownload(asset: DownloadAsset, { url, name }: Pick<StreamItem, 'url' | 'name'>): Place {
  const { assetId, episode } = asset
  if (!episode) return { title: name, sourceUrl: url, episode }
  // A series with a new id has new episode ids, too. Until these are known, the download's id is stored instead,
  // because the old episode id may now belong to another episode.
  const isSameSeries = placeInAccount(url) === placeInAccount(episode.seriesKey)
  return placeOf(asset, { ...episode, seriesKey: url, id: isSameSeries ? episode.id : assetId }, name)
}

/**
 * A download's new title, address and episode according to the current episodes of its series. Undefined if there is
 * nothing to change.
 */
export function toldEpisode(asset: DownloadAsset, seasons: Seasons): Place | undefined {
  const { episode } = asset
  if (!episode) return undefined
  const { id, containerExtension, seasonKey } = episode
  const told = episodeToday(seasons[seasonKey] ?? [], episode)
  if (!told || (told.id === id && told.containerExtension === containerExtension)) return undefined
  return placeOf(asset, { ...told, seriesKey: episode.seriesKey, seasonKey }, namesInDownload(asset)[0])
}

function placeOf({ sourceUrl }: DownloadAsset, episode: KeptEpisode, series: string): Place {
  const address = parseXtreamSeriesUrl(episode.seriesKey)
  return {
    title: episodeName(series, episode),
    sourceUrl: address ? buildEpisodeUrl(address, episode.id, episode.containerExtension) : sourceUrl,
    episode,
  }
}

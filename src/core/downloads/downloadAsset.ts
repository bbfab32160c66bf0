import type { SeriesEpisode, SeriesInfo, StreamItem, StreamType } from '../catalog'

export type OfflineDownloadStatus = 'queued' | 'downloading' | 'completed' | 'failed' | 'cancelled'

/** The download of a film or episode, complete or not. */
export interface DownloadAsset {
  readonly assetId: string
  title: string
  /** The film's or episode's current address at the provider, with placeholders for the user name and password. */
  sourceUrl: string
  readonly streamType: StreamType
  /**
   * The item's row id when the download started. Row ids change with every import: use `downloadKey` to identify a
   * download.
   */
  readonly streamId: number
  providerId: number | null
  status: OfflineDownloadStatus
  readonly createdAtMs: number
  updatedAtMs: number
  /** The size announced by the server. */
  expectedBytes: number | null
  downloadedBytes: number
  /** 0 to 1. */
  progress: number
  chunkCount: number
  lastError: string | null
  /** Stored for the parental lock, because the list may have been deleted by the time the download is played. */
  readonly isAdult: boolean
  /** Null for films, and for downloads from before this was recorded. */
  episode: KeptEpisode | null
}

/**
 * An episode as its server listed it. Stored with its download, because the server can't be asked while the device is
 * offline.
 */
export interface KeptEpisode extends SeriesEpisode {
  /** The `streamItemKey` of its series. */
  seriesKey: string
  seasonKey: string
}

/** The seasons of a series, with only the episodes that are stored on this device. */
export function keptSeasons(downloads: Iterable<DownloadAsset>, series: string): SeriesInfo['seasons'] {
  const seasons: SeriesInfo['seasons'] = {}
  for (const { status, episode } of downloads) {
    if (status !== 'completed' || episode?.seriesKey !== series) continue
    const { seriesKey, seasonKey, ...listed } = episode
    seasons[seasonKey] = [...(seasons[seasonKey] ?? []), listed]
  }
  for (const season of Object.values(seasons)) season.sort((a, b) => a.episodeNumber - b.episodeNumber)
  return seasons
}

export type OfflineStartOutcome =
  'started' | 'alreadyDownloading' | 'alreadyCompleted' | 'blockedNotXtreamVod'

/**
 * The key shared by a download and its film or episode. It contains the address, so when an import changes an item's
 * address, the download is updated too, as favourites and history are.
 */
export const downloadKey = ({ providerId, url }: Pick<StreamItem, 'providerId' | 'url'>): string =>
  `${providerId} ${url.trim()}`

const units = ['B', 'KB', 'MB', 'GB', 'TB']

/** "1.50 MB". */
export function formatByteSize(bytes: number): string {
  if (bytes < 1) return '0 B'
  let value = bytes
  let unit = 0
  while (value >= 1024 && unit < units.length - 1) {
    value /= 1024
    unit++
  }
  return `${value.toFixed(value >= 100 ? 0 : value >= 10 ? 1 : 2)} ${units[unit]}`
}

import type { SeriesEpisode, SeriesInfo, StreamItem, StreamType } from '../catalog'

export type OfflineDownloadStatus = 'queued' | 'downloading' | 'completed' | 'failed' | 'cancelled'

/** A film or episode that is kept on this device, or on its way there. */
export interface DownloadAsset {
  readonly assetId: string
  title: string
  /** As in its list today, with placeholders for the account. */
  sourceUrl: string
  readonly streamType: StreamType
  /** Row ids change with every import: a download is known by its list and address. */
  readonly streamId: number
  readonly providerId: number | null
  status: OfflineDownloadStatus
  readonly createdAtMs: number
  updatedAtMs: number
  /** What the server announced. */
  expectedBytes: number | null
  downloadedBytes: number
  /** 0 to 1. */
  progress: number
  chunkCount: number
  lastError: string | null
  /** What the parental lock has to know, when the list may be gone already. */
  readonly isAdult: boolean
  /** Null for films, and for what was kept before this was noted. */
  episode: KeptEpisode | null
}

/** An episode as its server listed it: without a connection nobody else can tell. */
export interface KeptEpisode extends SeriesEpisode {
  /** The `streamItemKey` of its series. */
  seriesKey: string
  seasonKey: string
}

/** The seasons of a series as far as they are kept on this device. */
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
 * The one rule for "is it downloaded already": what has the same is the same. Renewed lists bring downloads their new
 * addresses, as they do for favourites and history.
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

import type { StreamItem } from '../../core/catalog'
import type { DownloadAsset, KeptEpisode, OfflineStartOutcome } from '../../core/downloads/downloadAsset'

/**
 * Films and episodes kept on this device. Downloads continue until the player ends: normally when its window closes, or
 * with `--no-window` when the process is stopped.
 */
export interface DownloadsApi {
  /** Calls the listener with all downloads first, then with each one that changes or is deleted. */
  onDownloadsChange(listener: (change: DownloadsChange) => void): Promise<Disposable>
  startDownload(item: DownloadedItem): Promise<OfflineStartOutcome>
  /** Resumes a download where it stopped. */
  retryDownload(assetId: string): Promise<OfflineStartOutcome>
  /** Stops a download, but keeps what has arrived for a retry. */
  cancelDownload(assetId: string): Promise<void>
  deleteDownload(assetId: string): Promise<void>
  /**
   * Creates an address for one player. If unused, it expires after 15 minutes; once used, it is valid until the session
   * is disposed, however long the film.
   */
  openOfflineSession(assetId: string): Promise<OfflineSession>
  /** Tests the local server by requesting parts of a kept film, as a player would. */
  runOfflineProxyDiagnostics(assetId: string): Promise<ProxyDiagnosticsResult>
}

export type DownloadsChange = { all: DownloadAsset[] } | { changed: DownloadAsset } | { deleted: string }

export interface DownloadedItem extends Pick<StreamItem, 'id' | 'name' | 'url' | 'type' | 'providerId'> {
  /** For an episode, whether its series is adult: an "18" in the episode's own name may be just a number. */
  isAdult: boolean
  episode?: KeptEpisode
}

export interface OfflineSession extends Disposable {
  playUrl(): Promise<string>
}

export interface ProxyDiagnosticsResult {
  ok: boolean
  /** Shown to the user. */
  message: string
}

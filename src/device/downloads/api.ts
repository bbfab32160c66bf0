import type { StreamItem } from '../../core/catalog'
import type { DownloadAsset, KeptEpisode, OfflineStartOutcome } from '../../core/downloads/downloadAsset'

/** Films and episodes kept on this device. They go on coming while no window is open. */
export interface DownloadsApi {
  /** Tells all downloads first, then each that has changed or gone. */
  onDownloadsChange(listener: (change: DownloadsChange) => void): Promise<Disposable>
  startDownload(item: DownloadedItem): Promise<OfflineStartOutcome>
  /** Goes on where it stopped. */
  retryDownload(assetId: string): Promise<OfflineStartOutcome>
  /** What has come so far stays until the next try. */
  cancelDownload(assetId: string): Promise<void>
  deleteDownload(assetId: string): Promise<void>
  /** An address for one player. It holds until the session is disposed, however long the film. */
  openOfflineSession(assetId: string): Promise<OfflineSession>
  /** Asks the own server for parts of a kept film, as a player would. */
  runOfflineProxyDiagnostics(assetId: string): Promise<ProxyDiagnosticsResult>
}

export type DownloadsChange = { all: DownloadAsset[] } | { changed: DownloadAsset } | { deleted: string }

export interface DownloadedItem extends Pick<StreamItem, 'id' | 'name' | 'url' | 'type' | 'providerId'> {
  /** Of an episode its series tells: the name of an episode may hold any number. */
  isAdult: boolean
  episode?: KeptEpisode
}

export interface OfflineSession extends Disposable {
  playUrl(): Promise<string>
}

export interface ProxyDiagnosticsResult {
  ok: boolean
  /** For the user. */
  message: string
}

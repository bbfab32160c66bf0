/** The heavy half of an import: downloads, parses and writes lists. The items stay here, the page gets counts. */
export interface SourcesApi {
  /**
   * Begins one import of a stored provider. Disposing it (or losing the window) stops its downloads;
   * a write that has begun is finished, so no kind is left half replaced.
   */
  openPlaylist(providerId: number): Promise<PlaylistImport>
  openAccount(providerId: number): Promise<AccountImport>
  /** Notes on the provider how its import stands, and leaves everything else of it as it is. */
  recordSync(providerId: number, result: SyncResult): Promise<void>
}

export type SyncStatus = 'ok' | 'partial' | 'importing' | 'error'

export interface SyncResult {
  status: SyncStatus
  message: string
  channelCount?: number
}

export type ImportedKind = 'live' | 'movie' | 'series'

/** One import of a playlist address. */
export interface PlaylistImport extends Disposable {
  /** False when the provider has no address. */
  isComplete(): Promise<boolean>
  /** Downloads and reads the list; answers how many items it holds. Fails with a `PlaylistError`. */
  download(onProgress: (fraction: number) => void): Promise<number>
  /** Replaces everything stored of the provider. */
  store(onProgress: (stored: number, total: number) => void): Promise<void>
}

/** Crosses as an error with these fields. */
export interface PlaylistError extends Error {
  code: 'blocked' | 'unreachable' | 'failed'
}

/** One import of an Xtream account. */
export interface AccountImport extends Disposable {
  /** False when server, user name or password is missing. */
  isComplete(): Promise<boolean>
  /** Fails with the message for the user. */
  authenticate(): Promise<void>
  fetchCategories(): Promise<void>
  storeCategories(): Promise<void>

  /** Kind by kind: download, parse (answers the number of items), then store what was parsed and forget it. */
  download(kind: ImportedKind, onBytes: (received: number) => void): Promise<void>
  parse(kind: ImportedKind): Promise<number>
  store(kind: ImportedKind): Promise<void>
  /** After the last kind: brings the provider's count, group names and title index up to date. Answers the total. */
  finish(): Promise<number>

  /** Replaces the whole catalogue with all kinds parsed so far, or leaves it as it was. Answers the total. */
  replaceCatalogue(): Promise<number>

  /** For devices with little memory: all kinds, or all but live, written while they arrive. */
  streamAllKinds(onProgress: (event: ImportProgressEvent) => void): Promise<TvStreamingImportResult>
  streamVodAndSeries(
    onProgress: (event: ImportProgressEvent) => void,
    options?: { liveDone?: boolean },
  ): Promise<TvStreamingImportResult>
}

/** All fractions run from 0 to 1. */
export interface ImportProgressEvent {
  overall: number
  message: string
  live: number
  series: number
  movies: number
}

/** Items written of each kind. */
export interface TvStreamingImportResult {
  live: number
  series: number
  vod: number
}

import type { ImportedKind } from '../../core/catalog'
import type { AccountProblem, AccountTrouble, ImportProblem } from '../../core/sources/importProblems'

/**
 * Imports the providers' lists: downloads, parses and stores them in a separate thread. The page never gets the items,
 * only counts and progress.
 *
 * An import is an object held by the page. Disposing it, or losing the window, stops its downloads. A write that has
 * started is finished, so that no kind of item is left half replaced.
 */
export interface SourcesApi {
  /** Prepares an import of the provider's playlist; null if the provider has no address. */
  openPlaylist(providerId: number): Promise<PlaylistImport | null>
  /** Prepares an import of the provider's account; null if its server, user name or password is missing. */
  openAccount(providerId: number): Promise<AccountImport | null>
  /**
   * When an account expires, in milliseconds since 1970; null if it doesn't, undefined if there was no valid answer.
   */
  fetchXtreamExpiry(providerId: number): Promise<number | null | undefined>
  /**
   * Why streams of this list fail, if its account is the reason. Sends at most one request in five minutes, so this may
   * be called after every failure.
   */
  accountProblem(providerId: number): Promise<AccountProblem | undefined>
}

/** One import of a playlist address. Its methods fail with an `ImportError`. */
export interface PlaylistImport extends Disposable {
  /**
   * Downloads the list and writes it alongside the old items, which stay visible until `store`. Returns its item count.
   */
  download(onProgress: (fraction: number) => void): Promise<number>
  /** Replaces everything stored for the provider with the new list. */
  store(): Promise<void>
}

/** One import of an Xtream account. Its methods fail with an `ImportError`. */
export interface AccountImport extends Disposable {
  /**
   * Signs in. Returns "expired" or "disabled" if the server still accepts the login of such an account; null if there
   * is no problem.
   */
  authenticate(): Promise<AccountTrouble | null>
  /**
   * Loads the names of the groups. Only fails if the import is disposed: a kind whose groups can't be loaded has none.
   */
  fetchCategories(): Promise<void>

  /**
   * Downloads the list of one kind and writes it alongside the stored items, which stay visible until `store`. Returns
   * its number of items.
   */
  download(kind: ImportedKind, onProgress?: (fraction: number) => void): Promise<number>
  /**
   * Replaces the kind's old items and groups with the downloaded ones. If nothing was downloaded, the old ones stay.
   */
  store(kind: ImportedKind): Promise<void>
  /**
   * Call this after storing the last kind. Updates the provider's group names and its number of items, and returns that
   * number.
   */
  finish(): Promise<number>

  /**
   * Imports all kinds on devices with little memory: stores each kind while it arrives. After storing the channels,
   * calls `onChannels` and waits for it, unless there are none.
   */
  streamAllKinds(
    onProgress?: (event: ImportProgressEvent) => void,
    onChannels?: (count: number) => Promise<void>,
  ): Promise<TvStreamingImportResult>
  streamVodAndSeries(
    onProgress?: (event: ImportProgressEvent) => void,
    options?: LibraryOptions,
  ): Promise<TvStreamingImportResult>
}

export interface LibraryOptions {
  /** True if the progress should count the channels as done. */
  liveDone?: boolean
  /** Which of series and films to import; both by default. `live` is ignored. */
  kinds?: readonly ImportedKind[]
}

/** All fractions run from 0 to 1. */
export interface ImportProgressEvent {
  overall: number
  message: string
  live: number
  series: number
  movies: number
}

export type KindProblems = Partial<Record<ImportedKind, ImportProblem>>

export interface TvStreamingImportResult {
  /** Number of items written per kind. */
  live: number
  series: number
  vod: number
  /**
   * Kinds whose list broke off, or could not be loaded or stored. An account without any items of a kind isn't a
   * problem.
   */
  problems: KindProblems
  /** Number of items now stored for the provider, including kinds that kept their old ones. */
  total: number
}

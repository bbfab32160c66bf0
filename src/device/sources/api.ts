import type { ImportedKind } from '../../core/catalog'
import type { AccountProblem, AccountTrouble, ImportProblem } from '../../core/sources/importProblems'

/**
 * The heavy half of an import: lists are downloaded, parsed and stored in a separate thread. The page never gets the
 * items, only counts and progress.
 *
 * An import is an object held by the page. Disposing it, or losing the window, stops its downloads; a write that has
 * started is finished, so that no kind is left half replaced.
 */
export interface SourcesApi {
  /** Null if the provider has no address. */
  openPlaylist(providerId: number): Promise<PlaylistImport | null>
  /** Null if the provider's server, user name or password is missing. */
  openAccount(providerId: number): Promise<AccountImport | null>
  /** When an account expires, in milliseconds since 1970; null if it doesn't, undefined if there was no answer. */
  fetchXtreamExpiry(providerId: number): Promise<number | null | undefined>
  /**
   * Why streams of this list fail, if its account is the reason. The account is asked at most once in five minutes, so
   * this may be called after every failure.
   */
  accountProblem(providerId: number): Promise<AccountProblem | undefined>
}

/** One import of a playlist address. Its steps fail with an `ImportError`. */
export interface PlaylistImport extends Disposable {
  /** Writes the list alongside what is stored; returns its number of items. */
  download(onProgress: (fraction: number) => void): Promise<number>
  /** Replaces everything stored for the provider with the new list. */
  store(): Promise<void>
}

/** One import of an Xtream account. Its steps fail with an `ImportError`. */
export interface AccountImport extends Disposable {
  /** Returns what is wrong with an account that its server lets in anyway. */
  authenticate(): Promise<AccountTrouble | null>
  /** Never fails: a list that can't be loaded is empty. */
  fetchCategories(): Promise<void>

  /** Downloads the list of one kind and writes it alongside what is stored; returns its number of items. */
  download(kind: ImportedKind, onBytes?: (received: number) => void): Promise<number>
  /** Replaces the kind's old items and groups with the downloaded ones. If there are none, the old ones stay. */
  store(kind: ImportedKind): Promise<void>
  /** Call this after the last kind: updates the provider's count, groups and titles. Returns its number of items. */
  finish(): Promise<number>

  /**
   * For devices with little memory: each kind is stored while it arrives. When the channels are stored, calls
   * `onChannels` and waits for it.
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
  /** Only these kinds. */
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
  /** Kinds that broke off or could not be loaded. An account without any items of a kind isn't a problem. */
  problems: KindProblems
  /** Number of items now stored for the provider, including kinds that kept their old ones. */
  total: number
}

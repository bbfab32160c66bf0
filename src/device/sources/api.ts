import type { ImportedKind } from '../../core/catalog'
import type { AccountTrouble, ImportProblem } from '../../core/sources/importProblems'

/**
 * The heavy half of an import: lists are downloaded, parsed and written in a thread of their own.
 * Their items never come to the page, it gets counts and progress.
 *
 * An import is an object that the page holds. Disposing it, or losing the window, stops its downloads; a write that
 * has begun is finished, so no kind is left half replaced.
 */
export interface SourcesApi {
  /** Null when the provider has no address. */
  openPlaylist(providerId: number): Promise<PlaylistImport | null>
  /** Null when the provider's server, user name or password is missing. */
  openAccount(providerId: number): Promise<AccountImport | null>
  /** When an account ends, in milliseconds since 1970; null without an end, undefined without an answer. */
  fetchXtreamExpiry(providerId: number): Promise<number | null | undefined>
}

/** One import of a playlist address. Its steps fail with an `ImportError`. */
export interface PlaylistImport extends Disposable {
  /** Writes the list beside what is stored; answers how many items it holds. */
  download(onProgress: (fraction: number) => void): Promise<number>
  /** Shows the new list in place of everything that was stored of the provider. */
  store(): Promise<void>
}

/** One import of an Xtream account. Its steps fail with an `ImportError`. */
export interface AccountImport extends Disposable {
  /** Answers what is wrong with an account that is let in all the same. */
  authenticate(): Promise<AccountTrouble | null>
  /** Never fails: a list that can't be had is empty. */
  fetchCategories(): Promise<void>

  /** Kind by kind: downloads a list and writes it beside what is stored; answers how many items it holds. */
  download(kind: ImportedKind, onBytes?: (received: number) => void): Promise<number>
  /** Shows what was downloaded of the kind, groups included, in place of the old items. Without any, these stay. */
  store(kind: ImportedKind): Promise<void>
  /** After the last kind: brings the provider's count, groups and titles up to date. Answers the number of its items. */
  finish(): Promise<number>

  /**
   * For devices with little memory: each kind is written while it arrives. `onChannels` is called, and waited for, when
   * the channels are stored.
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
  /** The progress counts the channels as done. */
  liveDone?: boolean
  /** Only these. */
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
  /** Items written of each kind. */
  live: number
  series: number
  vod: number
  /** Kinds that broke off or could not be had; an account that has none of a kind has not failed. */
  problems: KindProblems
  /** What is stored of the provider now, kinds included that kept their old items. */
  total: number
}

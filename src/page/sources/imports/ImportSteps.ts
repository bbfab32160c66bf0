import type { IptvProvider, SyncStatus } from '../../../core/catalog'
import type { Clock } from '../../../core/clock'
import type { ImportProblem } from '../../../core/sources/importProblems'
import type { DataApi, ImportProgressEvent, SourcesApi } from '../../../device/api'
import type { ImportedCatalog } from '../../data/ImportedCatalog'
import type { ImportState } from './ImportStatus'
import type { ImportResult } from './importResult'

/**
 * Everything that the code for one kind of list may do during an import: request data, report progress, store results.
 */
export interface ImportSteps
  extends Readonly<Pick<ImportState, 'progress' | 'totalCount' | 'moviesProgress' | 'seriesProgress'>> {
  readonly sources: SourcesApi
  readonly catalog: ImportedCatalog
  update(changes: Partial<ImportState>): void
  updateThrottled(changes: Partial<ImportState>): void
  setImportProgress(message: string, progress: number, options?: { throttled?: boolean }): void
  applyProgressEvent(event: ImportProgressEvent): void
  wait(delayMs: number): Promise<void>
  /** Makes this list the current one, unless the user has chosen another during the import. */
  activate(provider: IptvProvider): Promise<void>
  /** Saves the import's status on the list. */
  recordSync(
    provider: IptvProvider,
    status: SyncStatus,
    message: string,
    channelCount?: number,
  ): Promise<void>
  /** Saves the result of an import or refresh. If an import lacked space, the user is told once it has ended. */
  recordResult(provider: IptvProvider, result: ImportResult): Promise<void>
  /** Tells the user about a problem at the end of a successful import. */
  warnOf(problem: ImportProblem): void
  /** Updates the counts wherever providers are listed. */
  showImportedList(provider: IptvProvider): Promise<void>
}

export interface ImportOptions {
  /** On TV devices: only films and series, because the channels are stored already. */
  vodOnly?: boolean
  liveCount?: number
}

/** Adds the functions for restoring a stored catalog and refreshing it in the background. */
export interface ImportRunner extends ImportSteps {
  readonly isImporting: boolean
  readonly catalogRevision: number
  /** Id of the list that is being imported, or was last. */
  readonly providerId: number | undefined
  readonly error?: string | undefined
  readonly isTvDevice: boolean
  readonly clock: Clock
  readonly data: Pick<DataApi, 'countStreamsByType' | 'invalidateCategoryCache' | 'updateProvider'>
  startImport(provider: IptvProvider, options?: ImportOptions): Promise<boolean>
  /** Tells the user about a problem found by a refresh that they didn't ask for; at most once a day for each list. */
  tellOf(problem: ImportProblem, provider: IptvProvider): void
  /**
   * Refreshes a stored list in the background. Returns the reason if that failed; undefined if it succeeded or was
   * cancelled in favour of an import or another refresh.
   */
  silentRefreshProvider(provider: IptvProvider): Promise<string | undefined>
}

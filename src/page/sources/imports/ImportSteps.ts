import type { IptvProvider, SyncStatus } from '../../../core/catalog'
import type { Clock } from '../../../core/clock'
import type { ImportProblem } from '../../../core/sources/importProblems'
import type { DataApi, ImportProgressEvent, SourcesApi } from '../../../device/api'
import type { ImportedCatalog } from '../../data/ImportedCatalog'
import type { ImportFlags } from '../../data/importFlags'
import type { ImportState } from './ImportStatus'
import type { ImportResult } from './importResult'

/** What the import of one kind of list does with the rest of the program: it tells how far it is, and hands over. */
export interface ImportSteps
  extends Readonly<Pick<ImportState, 'progress' | 'totalCount' | 'moviesProgress' | 'seriesProgress'>> {
  readonly sources: SourcesApi
  readonly catalog: ImportedCatalog
  update(changes: Partial<ImportState>): void
  updateThrottled(changes: Partial<ImportState>): void
  setImportProgress(message: string, progress: number, options?: { throttled?: boolean }): void
  applyProgressEvent(event: ImportProgressEvent): void
  wait(delayMs: number): Promise<void>
  /** Shows this list from now on, with the items that are stored already. */
  activate(provider: IptvProvider): Promise<void>
  /** Notes on the list how its import stands. */
  recordSync(
    provider: IptvProvider,
    status: SyncStatus,
    message: string,
    channelCount?: number,
  ): Promise<void>
  /** Notes what the import brought, and tells of what the user has to make room for. */
  recordResult(provider: IptvProvider, result: ImportResult): Promise<void>
  /** Something that the user should know although the list has come: it is told when the import has ended. */
  warnOf(problem: ImportProblem): void
  /** Everyone who lists providers sees the new counts. */
  showImportedList(provider: IptvProvider): Promise<void>
}

export interface ImportOptions {
  /** On TV devices: only films and series, because the channels are stored already. */
  vodOnly?: boolean
  liveCount?: number
}

/** What a start from the stored catalog, and its quiet refresh, need besides. */
export interface ImportRunner extends ImportSteps {
  readonly isImporting: boolean
  readonly error?: string | undefined
  readonly isTvDevice: boolean
  readonly clock: Clock
  readonly flags: ImportFlags
  readonly data: Pick<DataApi, 'countStreamsByType' | 'invalidateCategoryCache' | 'updateProvider'>
  startImport(provider: IptvProvider, options?: ImportOptions): Promise<boolean>
  /** For what nobody has asked for, and the user should know all the same. */
  tellOf(problem: ImportProblem): void
  /** Answers why that failed; undefined when it didn't, or made way for something else. */
  silentRefreshProvider(provider: IptvProvider): Promise<string | undefined>
}

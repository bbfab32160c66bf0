/** What an import asks of the catalogue state, which implements it. */
export interface ImportedCatalog {
  reloadProviders(): Promise<void>
  /** Without `refresh` the sections are left empty for the import to fill. */
  activateProvider(providerId: number, options?: { refresh?: boolean }): Promise<void>
  /** Loads the sections that aren't. */
  restoreCatalogOnStart(): Promise<void>
  /** When `isImportRunning` has ended: lists and sections are read anew. */
  refreshAfterImport(): Promise<void>
  /** The same after items were replaced without it. Never fails. */
  refreshCatalogQuick(): Promise<void>
  setVodLoadingFlags(series: boolean, movies: boolean): void
  syncFavoriteFlagsToDatabase(): Promise<void>
  scheduleRecentWatchCacheSync(): Promise<void>
}

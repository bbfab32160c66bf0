/** What an import asks of the catalogue state, which implements it. */
export interface ImportedCatalog {
  reloadProviders(): Promise<void>
  /** Without `refresh` the sections are left empty for the import to fill. */
  activateProvider(providerId: number, options?: { refresh?: boolean }): Promise<void>
  refreshAfterImport(): Promise<void>
  restoreCatalogOnStart(): Promise<void>
  warmUpCatalog(): Promise<void>
  clearCatalog(): void
  bootstrapLiveQuery(options?: { force?: boolean }): Promise<void>
  bootstrapMoviesQuery(options?: { force?: boolean }): Promise<void>
  bootstrapSeriesQuery(options?: { force?: boolean }): Promise<void>
  setVodLoadingFlags(series: boolean, movies: boolean): void
  syncFavoriteFlagsToDatabase(): Promise<void>
  scheduleRecentWatchCacheSync(): Promise<void>
}

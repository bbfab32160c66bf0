import type { ImportedKind, IptvProvider } from '../../../core/catalog'
import { logImport } from '../../../core/importLog'
import type { AccountImport, TvStreamingImportResult } from '../../../device/api'
import { incompleteCatalog } from './ImportFailure'
import type { ImportRunner } from './ImportSteps'
import { missingKinds } from './restoreCatalog'
import { withRetry } from './tvImport'

/** Downloads the catalog of an account again while the stored one stays in use. One at a time; never fails. */
export class QuickRefresh {
  readonly #runner: ImportRunner
  #running?: Promise<void>
  #account?: AccountImport

  constructor(runner: ImportRunner) {
    this.#runner = runner
  }

  async run(provider: IptvProvider) {
    if (this.#runner.isImporting || this.#running) return
    this.#running = this.#refresh(provider)
    await this.#running
    this.#running = undefined
  }

  /** An import that the user asked for goes first. What the refresh has begun to write is finished. */
  async stop() {
    this.#account?.[Symbol.dispose]()
    await this.#running
  }

  async #refresh(provider: IptvProvider) {
    const runner = this.#runner
    const { catalog, isTvDevice, sources } = runner
    runner.update({ isSilentRefreshing: true })
    logImport(`🔄 Silent refresh: iniciando para "${provider.name}"`)
    const startedAt = runner.clock.now()
    try {
      using account = await sources.openAccount(provider.id)
      if (!account || runner.isImporting) return
      this.#account = account
      await account.authenticate()
      await account.fetchCategories()
      const kinds = missingKinds(provider, runner.clock.now())
      const total = kinds
        ? await this.#complete(provider, account, kinds)
        : await (isTvDevice ? this.#stream(provider, account) : this.#replace(provider, account))
      if (total) logImport(`✅ Silent refresh: ${total} canales en ${runner.clock.now() - startedAt} ms`)
    } catch (error) {
      logImport('⚠️ Silent refresh error', error)
    } finally {
      this.#account = undefined
      runner.update({ isSilentRefreshing: false })
      void catalog.syncFavoriteFlagsToDatabase()
      void catalog.scheduleRecentWatchCacheSync()
    }
  }

  /** Only what the last import could not get. The time of the rest stays noted: it has to be renewed as before. */
  async #complete(provider: IptvProvider, account: AccountImport, kinds: readonly ImportedKind[]) {
    const { catalog, data, isTvDevice } = this.#runner
    const failed = isTvDevice
      ? (await account.streamVodAndSeries(undefined, { kinds })).failed
      : await this.#storeKinds(account, kinds)
    const total = await account.finish()
    const isWhole = failed.length === 0
    await data.updateProvider(provider.id, {
      lastSyncStatus: isWhole ? 'ok' : 'partial',
      lastSyncMessage: isWhole ? `Catálogo completado (${total} ítems).` : incompleteCatalog(total),
      channelCount: total,
      failedKinds: failed,
    })
    await data.invalidateCategoryCache(provider.id)
    await catalog.itemsChanged()
    return total
  }

  /** Answers those that can't be had. */
  async #storeKinds(account: AccountImport, kinds: readonly ImportedKind[]) {
    const failed: ImportedKind[] = []
    for (const kind of kinds) {
      if ((await account.download(kind)) === null) failed.push(kind)
      else await account.store(kind)
    }
    return failed
  }

  /** Phones and tablets: everything is fetched first, then all of it is replaced or nothing. */
  async #replace(provider: IptvProvider, account: AccountImport) {
    const runner = this.#runner
    const live = await account.download('live')
    if (!live) return logImport('⚠️ Silent refresh: sin canales live — descartando')
    const series = await account.download('series')
    const movies = await account.download('movie')
    const stored = await runner.data.countStreamsByType(provider.id)
    // A kind that the account never had is not missing.
    if ((!series && stored.series > 0) || (!movies && stored.movie > 0)) {
      return logImport(`Silent refresh: series=${series} vod=${movies} — se conserva el catálogo guardado`)
    }
    for (const kind of ['live', 'series', 'movie'] as const) await account.store(kind)
    const total = await account.finish()
    const failed = (['series', 'movie'] as const).filter(
      kind => (kind === 'series' ? series : movies) === null,
    )
    const status = failed.length === 0 ? 'ok' : 'partial'
    await runner.recordSync(provider, status, `Actualización silenciosa (${total} canales).`, total, failed)
    await runner.catalog.itemsChanged()
    return total
  }

  /** TV devices: each kind is replaced as soon as it has arrived. */
  async #stream(provider: IptvProvider, account: AccountImport) {
    const runner = this.#runner
    const { catalog, data } = runner
    const first = await account.streamAllKinds()
    if (first.live === 0) return logImport('⚠️ Silent refresh TV: sin canales live — descartando')
    if (first.series === 0 || first.vod === 0) return this.#retryLibrary(provider, account, first)

    const status = first.failed.length === 0 ? 'ok' : 'partial'
    await runner.recordSync(
      provider,
      status,
      `Actualización silenciosa TV (${first.total} canales).`,
      first.total,
      first.failed,
    )
    await data.invalidateCategoryCache(provider.id)
    await catalog.itemsChanged()
    return first.total
  }

  /** Servers often answer with nothing after a large list: films and series get a second chance. */
  async #retryLibrary(provider: IptvProvider, account: AccountImport, first: TvStreamingImportResult) {
    const runner = this.#runner
    const { catalog, data } = runner
    logImport(`🔄 Reintento VOD/series TV para "${provider.name}"`)
    runner.flags.begin()
    try {
      const result = withRetry(first, await account.streamVodAndSeries())
      const { series, vod, failed, total } = result
      if (series === 0 && vod === 0 && failed.length) {
        return logImport('⚠️ Reintento VOD/series TV: servidor sigue sin catálogo')
      }
      const status = failed.length === 0 ? 'ok' : 'partial'
      await runner.recordSync(provider, status, `Catálogo completado (${total} ítems).`, total, failed)
      await data.invalidateCategoryCache(provider.id)
      if (runner.isImporting) return total
      runner.flags.end()
      await catalog.itemsChanged()
      catalog.setVodLoadingFlags(false, false)
      runner.update({ totalCount: total })
      runner.flags.catalogChanged()
      return total
    } finally {
      if (!runner.isImporting) runner.flags.end()
    }
  }
}

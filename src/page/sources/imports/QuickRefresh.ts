import type { IptvProvider } from '../../../core/catalogue'
import { logImport } from '../../../core/importLog'
import type { AccountImport, TvStreamingImportResult } from '../../../device/api'
import type { ImportNotifier } from './ImportNotifier'
import { withRetry } from './tvImport'

/** Downloads the catalogue of an account again while the stored one stays in use. One at a time; never fails. */
export class QuickRefresh {
  readonly #notifier: ImportNotifier
  #running?: Promise<void>
  #account?: AccountImport

  constructor(notifier: ImportNotifier) {
    this.#notifier = notifier
  }

  async run(provider: IptvProvider) {
    if (this.#notifier.isImporting || this.#running) return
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
    const notifier = this.#notifier
    const { catalog, isTvDevice, sources } = notifier.services
    notifier.update({ isSilentRefreshing: true })
    logImport(`🔄 Silent refresh: iniciando para "${provider.name}"`)
    const startedAt = notifier.clock.now()
    try {
      using account = await sources.openAccount(provider.id)
      if (!account || notifier.isImporting) return
      this.#account = account
      await account.authenticate()
      await account.fetchCategories()
      const total = await (isTvDevice ? this.#stream(provider, account) : this.#replace(provider, account))
      if (total) logImport(`✅ Silent refresh: ${total} canales en ${notifier.clock.now() - startedAt} ms`)
    } catch (error) {
      logImport('⚠️ Silent refresh error', error)
    } finally {
      this.#account = undefined
      notifier.update({ isSilentRefreshing: false })
      void catalog.syncFavoriteFlagsToDatabase()
      void catalog.scheduleRecentWatchCacheSync()
    }
  }

  /** Phones and tablets: everything is fetched first, then all of it is replaced or nothing. */
  async #replace(provider: IptvProvider, account: AccountImport) {
    const notifier = this.#notifier
    const live = await account.download('live')
    if (live === 0) return logImport('⚠️ Silent refresh: sin canales live — descartando')
    const series = await account.download('series')
    const movies = await account.download('movie')
    const stored = await notifier.services.data.countStreamsByType(provider.id)
    // A kind that the account never had is not missing.
    if ((series === 0 && stored.series > 0) || (movies === 0 && stored.movie > 0)) {
      return logImport(`Silent refresh: series=${series} vod=${movies} — se conserva el catálogo guardado`)
    }
    for (const kind of ['live', 'series', 'movie'] as const) await account.store(kind)
    const total = await account.finish()
    await notifier.recordSync(provider, 'ok', `Actualización silenciosa (${total} canales).`, total)
    await notifier.services.catalog.refreshCatalogQuick()
    return total
  }

  /** TV devices: each kind is replaced as soon as it has arrived. */
  async #stream(provider: IptvProvider, account: AccountImport) {
    const notifier = this.#notifier
    const { catalog, data } = notifier.services
    const first = await account.streamAllKinds()
    if (first.live === 0) return logImport('⚠️ Silent refresh TV: sin canales live — descartando')
    if (first.series === 0 || first.vod === 0) return this.#retryLibrary(provider, account, first)

    const status = first.failed.length === 0 ? 'ok' : 'partial'
    await notifier.recordSync(
      provider,
      status,
      `Actualización silenciosa TV (${first.total} canales).`,
      first.total,
    )
    await data.invalidateCategoryCache(provider.id)
    await catalog.refreshCatalogQuick()
    return first.total
  }

  /** Servers often answer with nothing after a large list: films and series get a second chance. */
  async #retryLibrary(provider: IptvProvider, account: AccountImport, first: TvStreamingImportResult) {
    const notifier = this.#notifier
    const { catalog, data } = notifier.services
    logImport(`🔄 Reintento VOD/series TV para "${provider.name}"`)
    notifier.flags.begin(false)
    try {
      const result = withRetry(first, await account.streamVodAndSeries())
      const { series, vod, failed, total } = result
      if (series === 0 && vod === 0) {
        return logImport('⚠️ Reintento VOD/series TV: servidor sigue sin catálogo')
      }
      const status = failed.length === 0 ? 'ok' : 'partial'
      await notifier.recordSync(provider, status, `Catálogo completado (${total} ítems).`, total)
      await data.invalidateCategoryCache(provider.id)
      if (notifier.isImporting) return total
      notifier.flags.end()
      await catalog.refreshAfterImport()
      catalog.setVodLoadingFlags(false, false)
      notifier.update({ totalCount: total })
      notifier.flags.catalogChanged()
      return total
    } finally {
      if (!notifier.isImporting) notifier.flags.end()
    }
  }
}

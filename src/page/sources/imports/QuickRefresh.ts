import type { ImportedKind, IptvProvider } from '../../../core/catalog'
import { logImport } from '../../../core/importLog'
import { ImportError, importProblemOf, isOfRoom } from '../../../core/sources/importProblems'
import type { AccountImport, KindProblems, TvStreamingImportResult } from '../../../device/api'
import type { ImportRunner } from './ImportSteps'
import { importProblemText } from './importProblemTexts'
import { noteOfResult } from './importResult'
import { missingKinds } from './restoreCatalog'
import { withRetry } from './tvImport'

const importedKinds = ['live', 'series', 'movie'] as const

/**
 * Downloads a list again while its stored items stay in use. Only one refresh runs at a time. Errors are returned,
 * never thrown.
 */
export class QuickRefresh {
  readonly #runner: ImportRunner
  #running?: { providerId: number; done: Promise<string | undefined> }
  #opened?: Disposable
  #isStopped = false

  constructor(runner: ImportRunner) {
    this.#runner = runner
  }

  /**
   * Returns the reason if the refresh failed; undefined if it succeeded or was cancelled in favour of an import or
   * another refresh.
   */
  async run(provider: IptvProvider): Promise<string | undefined> {
    if (this.#running?.providerId === provider.id) return this.#running.done
    await this.stop()
    if (this.#runner.isImporting || this.#running) return undefined
    this.#isStopped = false
    const running = { providerId: provider.id, done: this.#refresh(provider) }
    this.#running = running
    const problem = await running.done
    if (this.#running === running) this.#running = undefined
    return problem
  }

  /** Cancels the refresh, so that another one or an import can start. Waits for data that is already being written. */
  async stop() {
    this.#isStopped = true
    this.#opened?.[Symbol.dispose]()
    await this.#running?.done
  }

  async #refresh(provider: IptvProvider): Promise<string | undefined> {
    const runner = this.#runner
    const { catalog } = runner
    runner.update({ isSilentRefreshing: true })
    logImport(`🔄 Silent refresh: iniciando para "${provider.name}"`)
    const startedAt = runner.clock.now()
    try {
      const total = await (provider.isM3u ? this.#refreshPlaylist(provider) : this.#refreshAccount(provider))
      if (total) logImport(`✅ Silent refresh: ${total} canales en ${runner.clock.now() - startedAt} ms`)
      return undefined
    } catch (error) {
      logImport('⚠️ Silent refresh error', error)
      if (isOfRoom(importProblemOf(error))) await this.#noteWantOfRoom(provider, importProblemText(error))
      return this.#isStopped ? undefined : importProblemText(error)
    } finally {
      this.#opened = undefined
      runner.update({ isSilentRefreshing: false })
      void catalog.syncFavoriteFlagsToDatabase()
      void catalog.scheduleRecentWatchCacheSync()
    }
  }

  /**
   * Records that there is too little space. The data wouldn't fit at the next start either, so it is only retried
   * tomorrow.
   */
  async #noteWantOfRoom(provider: IptvProvider, text: string) {
    await this.#runner
      .recordSync(provider, 'partial', text)
      .then(() => this.#runner.catalog.listsChanged())
      .catch(failure => logImport('recordSync', failure))
  }

  #take<Opened extends Disposable>(opened: Opened | null): Opened {
    if (!opened) throw new ImportError('noAccount')
    this.#opened = opened
    if (this.#isStopped) opened[Symbol.dispose]()
    return opened
  }

  async #refreshPlaylist(provider: IptvProvider) {
    const runner = this.#runner
    using playlist = this.#take(await runner.sources.openPlaylist(provider.id))
    const total = await playlist.download(() => {})
    if (!total) throw new ImportError('emptyPlaylist')
    await playlist.store()
    const done = `Actualización silenciosa (${total} canales).`
    await runner.recordResult(provider, { total, problems: {}, done })
    await this.#showNewItems(provider)
    return total
  }

  async #refreshAccount(provider: IptvProvider) {
    const runner = this.#runner
    using account = this.#take(await runner.sources.openAccount(provider.id))
    const trouble = await account.authenticate()
    // The account has expired or is disabled: its lists may still load, but nothing in them will play.
    if (trouble) runner.tellOf(trouble, provider)
    await account.fetchCategories()
    const kinds = missingKinds(provider, runner.clock.now())
    if (kinds) return await this.#complete(provider, account, kinds)
    return await (runner.isTvDevice ? this.#stream(provider, account) : this.#replace(provider, account))
  }

  async #showNewItems(provider: IptvProvider) {
    const { catalog, data } = this.#runner
    await data.invalidateCategoryCache(provider.id)
    await catalog.itemsChanged()
  }

  /**
   * Loads only the kinds that the last import missed. `lastSyncAt` stays the same, so that the other kinds are still
   * refreshed when they are a day old.
   */
  async #complete(provider: IptvProvider, account: AccountImport, kinds: readonly ImportedKind[]) {
    const { data, isTvDevice } = this.#runner
    const problems = isTvDevice
      ? (await account.streamVodAndSeries(undefined, { kinds })).problems
      : await this.#storeKinds(account, kinds)
    const total = await account.finish()
    const done = `Catálogo completado (${total} ítems).`
    await data.updateProvider(provider.id, noteOfResult({ total, problems, done }))
    await this.#showNewItems(provider)
    return total
  }

  async #storeKinds(account: AccountImport, kinds: readonly ImportedKind[]) {
    const problems: KindProblems = {}
    for (const kind of kinds) {
      try {
        await account.download(kind)
        await account.store(kind)
      } catch (error) {
        problems[kind] = importProblemOf(error)
      }
    }
    return problems
  }

  /**
   * Phones and tablets: downloads everything before replacing anything, so that the stored items stay complete if a
   * download fails.
   */
  async #replace(provider: IptvProvider, account: AccountImport) {
    const runner = this.#runner
    const stored = await runner.data.countStreamsByType(provider.id)
    const problems: KindProblems = {}
    for (const kind of importedKinds) {
      const count = await account.download(kind).catch(error => {
        // The refresh only continues without films or series if none are stored yet. Any other failure ends it.
        if (kind === 'live' || stored[kind] > 0) throw error
        problems[kind] = importProblemOf(error)
        return 0
      })
      if (!count && stored[kind] > 0)
        throw new ImportError('emptyAccount', `${kind}: se conserva lo guardado`)
    }
    for (const kind of importedKinds) await account.store(kind)
    const total = await account.finish()
    const done = `Actualización silenciosa (${total} canales).`
    await runner.recordResult(provider, { total, problems, done })
    await runner.catalog.itemsChanged()
    return total
  }

  /** TV devices: replaces each kind as soon as it has arrived. */
  async #stream(provider: IptvProvider, account: AccountImport) {
    const runner = this.#runner
    const first = await account.streamAllKinds()
    const stored = await runner.data.countStreamsByType(provider.id)
    if (first.live === 0 && stored.live > 0) throw new ImportError('emptyAccount')
    const hasRoom = !Object.values(first.problems).some(isOfRoom)
    if ((first.series === 0 || first.vod === 0) && hasRoom)
      return this.#retryLibrary(provider, account, first)

    const { total, problems } = first
    const done = `Actualización silenciosa TV (${total} canales).`
    await runner.recordResult(provider, { total, problems, done })
    await this.#showNewItems(provider)
    return total
  }

  /** Requests films and series again, because servers often return nothing right after a large list. */
  async #retryLibrary(provider: IptvProvider, account: AccountImport, first: TvStreamingImportResult) {
    const runner = this.#runner
    const { catalog } = runner
    logImport(`🔄 Reintento VOD/series TV para "${provider.name}"`)
    const { problems, total } = withRetry(first, await account.streamVodAndSeries())
    await runner.recordResult(provider, { total, problems, done: `Catálogo completado (${total} ítems).` })
    if (runner.isImporting) return total
    await this.#showNewItems(provider)
    catalog.setVodLoadingFlags(provider.id, false, false)
    runner.update({ totalCount: total, catalogRevision: runner.catalogRevision + 1 })
    return total
  }
}

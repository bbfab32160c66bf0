import type { ImportedKind, IptvProvider, SyncStatus } from '../../../core/catalog'
import { type Clock, sleep, systemClock } from '../../../core/clock'
import { errorText, logImport } from '../../../core/importLog'
import type { DataApi, ImportProgressEvent, SourcesApi } from '../../../device/api'
import type { ImportedCatalog } from '../../data/ImportedCatalog'
import { type ImportFlags, importFlags } from '../../data/importFlags'
import { ImportFailure } from './ImportFailure'
import { ImportStatus } from './ImportStatus'
import type { ImportOptions, ImportRunner } from './ImportSteps'
import { importM3uProvider } from './m3uImport'
import { importXtreamProvider } from './phoneImport'
import { QuickRefresh } from './QuickRefresh'
import { restoreCatalogFromDatabase } from './restoreCatalog'
import { importXtreamProviderTv, importXtreamVodOnlyTv } from './tvImport'

export interface ImportServices {
  catalog: ImportedCatalog
  data: Pick<
    DataApi,
    'updateProvider' | 'deleteProviderWithStreams' | 'countStreamsByType' | 'invalidateCategoryCache'
  >
  sources: SourcesApi
  isTvDevice: boolean
  /** Forgets the pictures kept on disk for the TV screens. */
  emptyArtwork(): Promise<void>
}

interface RunningImport {
  /** Provider, source and options: an equal request joins this run. */
  request: string
  done: Promise<boolean>
}

/** Brings the catalog of a list into the local store and tells the screens how far it has got. */
export class ImportNotifier extends ImportStatus implements ImportRunner {
  readonly services: ImportServices
  readonly flags: ImportFlags
  readonly clock: Clock
  readonly #quickRefresh = new QuickRefresh(this)
  readonly #imports: RunningImport[] = []
  #listActivated = false

  constructor(services: ImportServices, { flags = importFlags, clock = systemClock } = {}) {
    super()
    this.services = services
    this.flags = flags
    this.clock = clock
  }

  get catalog() {
    return this.services.catalog
  }
  get data() {
    return this.services.data
  }
  get sources() {
    return this.services.sources
  }
  get isTvDevice() {
    return this.services.isTvDevice
  }

  /**
   * Imports a stored provider and makes it the active one; false when that failed, with the reason in `error`. There is
   * none when the list was deleted meanwhile: nobody waits for it any more.
   *
   * While another import runs, this one waits for its end.
   */
  startImport(provider: IptvProvider, options: ImportOptions = {}): Promise<boolean> {
    const request = JSON.stringify([provider.id, sourceOf(provider), options])
    const running = this.#imports.find(run => run.request === request)
    if (running) return running.done

    const before = this.#imports.at(-1)?.done
    const begin = () => this.#run(provider, options)
    const done = before ? before.then(begin, begin) : begin()
    const run = { request, done }
    this.#imports.push(run)
    const forget = () => void this.#imports.splice(this.#imports.indexOf(run), 1)
    done.then(forget, forget)
    return done
  }

  /** The first import of a new list: when it fails, the list goes again. */
  async importNewProvider(provider: IptvProvider): Promise<boolean> {
    // Should the window go before anything has come, the next start takes the list back.
    const isNew = { lastSyncStatus: 'new' } as const
    await this.services.data.updateProvider(provider.id, isNew)
    const imported = await this.startImport({ ...provider, ...isNew })
    if (!imported) await this.rollbackNewProvider(provider.id)
    return imported
  }

  async rollbackNewProvider(providerId: number) {
    const { catalog, data } = this.services
    logImport(`rollback lista nueva id=${providerId}`)
    try {
      await data.deleteProviderWithStreams(providerId)
      await catalog.itemsChanged()
    } catch (error) {
      logImport('rollback lista nueva falló', error)
      throw error
    }
  }

  /** At start-up: shows what is stored, and imports what is missing. */
  restoreCatalogFromDatabase(provider: IptvProvider): Promise<boolean> {
    return restoreCatalogFromDatabase(this, provider)
  }

  /** Brings a stored catalog up to date while it stays in use. Never fails. */
  silentRefreshProvider(provider: IptvProvider): Promise<void> {
    return this.#quickRefresh.run(provider)
  }

  applyProgressEvent({ overall, message, live, series, movies }: ImportProgressEvent) {
    const kinds = { liveProgress: live, seriesProgress: series, moviesProgress: movies }
    this.update({ progress: overall, message, ...(this.showKindProgress ? kinds : {}) })
  }

  wait(delayMs: number) {
    return sleep(this.clock, delayMs)
  }

  /** Notes on the provider how its import stands, and leaves what the user may have edited meanwhile. */
  async recordSync(
    provider: IptvProvider,
    status: SyncStatus,
    message: string,
    channelCount?: number,
    failedKinds: readonly ImportedKind[] = [],
  ) {
    await this.services.data.updateProvider(provider.id, {
      lastSyncAt: this.clock.now(),
      lastSyncStatus: status,
      lastSyncMessage: message.trim(),
      failedKinds,
      ...(channelCount === undefined ? {} : { channelCount }),
    })
  }

  /** Its sections stay empty until the import has ended, however it ends. */
  async activate(provider: IptvProvider) {
    this.#listActivated = true
    await this.services.catalog.activateProvider(provider.id)
  }

  /** Everyone who lists providers sees the new counts; the sections follow when the import has ended. */
  async showImportedList(provider: IptvProvider) {
    const { catalog, data } = this.services
    await catalog.listsChanged()
    await data.invalidateCategoryCache(provider.id)
  }

  async #run(provider: IptvProvider, options: ImportOptions): Promise<boolean> {
    const { isTvDevice } = this.services
    const type = provider.isM3u ? 'm3u' : 'xtream'
    const { vodOnly = false, liveCount = 0 } = options
    logImport(
      `startImport type=${type} tv=${isTvDevice} vodOnly=${vodOnly} live=${liveCount} id=${provider.id} name=${provider.name}`,
    )
    const startedAt = this.clock.now()
    this.flags.begin()
    this.resetImportState()
    this.update({
      providerId: provider.id,
      isImporting: true,
      message: 'Conectando al servidor…',
      showKindProgress: isTvDevice && !provider.isM3u,
    })
    this.#listActivated = false
    let imported = false

    try {
      await this.#quickRefresh.stop()
      await this.#importCatalog(provider, { vodOnly, liveCount })
      imported = true
    } catch (error) {
      await this.#fail(provider, error)
    } finally {
      this.flags.end()
      this.update({ isImporting: false })
      this.services.catalog.setVodLoadingFlags(false, false)
      logImport(
        `startImport done ${this.clock.now() - startedAt}ms ok=${imported} err=${this.error ?? 'none'} progress=${this.progress} total=${this.totalCount}`,
      )
      if (isTvDevice) void this.services.emptyArtwork().catch(error => logImport('emptyArtwork', error))
    }
    if (imported) {
      this.flags.catalogChanged()
      // The new rows don't know yet which of them are favourites.
      void this.services.catalog.syncFavoriteFlagsToDatabase()
      void this.services.catalog.scheduleRecentWatchCacheSync()
    }
    // Sections load only now that no import is marked as running. A failed one may have emptied them.
    if (imported || this.#listActivated) await this.services.catalog.itemsChanged()
    else await this.services.catalog.listsChanged()
    return imported
  }

  #importCatalog(provider: IptvProvider, { vodOnly, liveCount }: Required<ImportOptions>) {
    if (provider.isM3u) return importM3uProvider(this, provider)
    if (!this.services.isTvDevice) return importXtreamProvider(this, provider)
    return vodOnly ? importXtreamVodOnlyTv(this, provider, liveCount) : importXtreamProviderTv(this, provider)
  }

  async #fail(provider: IptvProvider, error: unknown) {
    const isDeleted = (await this.services.data.updateProvider(provider.id, {})) === null
    if (isDeleted) return logImport(`la lista ${provider.id} se eliminó durante su importación`)
    const expected = error instanceof ImportFailure
    if (!expected) logImport('startImport ERROR', error)
    const text = expected ? error.message : `Error inesperado: ${errorText(error)}`
    this.update({ error: text })
    if (!expected || error.recorded) await this.recordSync(provider, 'error', text)
  }
}

function sourceOf({ isM3u, m3uUrl, xtreamBaseUrl, xtreamUser, xtreamPassword }: IptvProvider) {
  return isM3u ? [m3uUrl] : [xtreamBaseUrl, xtreamUser, xtreamPassword]
}

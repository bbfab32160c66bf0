import { autorun, observable, runInAction } from 'mobx'
import { onTestFinished } from 'vitest'
import { startWorld } from '../../../../test/world'
import type { IptvProvider } from '../../../core/catalog'
import { type Clock, systemClock } from '../../../core/clock'
import type { ProviderData } from '../../../device/api'
import { openImports } from '../../../device/sources/imports.fixture'
import type { ImportedCatalog } from '../../data/ImportedCatalog'
import { ImportNotifier } from './ImportNotifier'

/** A notifier with a real store, the device's imports, and a provider to import from. */
export async function setUpImports({
  isTvDevice = false,
  clock = systemClock,
}: {
  isTvDevice?: boolean
  clock?: Clock
} = {}) {
  const world = await startWorld()
  onTestFinished(() => world.close())
  const imports = openImports({ isTvDevice, clock })
  const catalog = new LoggingCatalog(imports.data)
  const services = {
    catalog,
    data: imports.data,
    sources: imports.sources,
    isTvDevice,
    tell: (text: string) => void catalog.log.push(text),
    emptyArtwork: async () => void catalog.log.push('emptyArtwork'),
  }
  const notifier = new ImportNotifier(services, { clock })
  catalog.imports = notifier
  const messages: string[] = []
  onTestFinished(
    autorun(() => {
      if (notifier.message && notifier.message !== messages.at(-1)) messages.push(notifier.message)
    }),
  )
  return {
    ...imports,
    world,
    catalog,
    notifier,
    /** The messages of the progress bar, without repetitions. */
    messages,
    /** What the store says about the provider's last import. */
    synced: async ({ id }: IptvProvider) => {
      const { lastSyncStatus, lastSyncMessage, channelCount } = (await imports.data.getProviderById(id))!
      return { lastSyncStatus, lastSyncMessage, channelCount }
    },
  }
}

/** Skips all pauses, but records them. */
export class HastyClock implements Clock {
  readonly pauses: number[] = []
  now() {
    return Date.now()
  }
  after(delayMs: number, action: () => void) {
    this.pauses.push(delayMs)
    const timer = setImmediate(action)
    return { [Symbol.dispose]: () => clearImmediate(timer) }
  }
  every(): Disposable {
    throw new Error('Nothing of an import happens again and again.')
  }
}

export class LoggingCatalog implements ImportedCatalog {
  readonly log: string[] = []
  imports?: ImportNotifier
  readonly #lists = observable.box<readonly IptvProvider[]>([], { deep: false })
  #activeId?: number | undefined
  #loadingId?: number | undefined
  readonly #data: Pick<ProviderData, 'setActiveProvider'>

  constructor(data: Pick<ProviderData, 'setActiveProvider'>) {
    this.#data = data
  }

  get providers() {
    return this.#lists.get()
  }
  know(lists: readonly IptvProvider[]) {
    runInAction(() => this.#lists.set(lists))
    this.#activeId = lists.find(({ isActive }) => isActive)?.id ?? this.#activeId
  }
  /** Whether the open list's films or series count as loading. */
  get isLoadingVod() {
    return this.#loadingId !== undefined && this.#loadingId === this.#activeId
  }
  async activateProvider(providerId: number) {
    this.#activeId = providerId
    await this.#data.setActiveProvider(providerId)
  }
  async listsChanged() {}
  async itemsChanged() {
    this.log.push(this.imports?.isImporting ? 'itemsChanged during an import' : 'itemsChanged')
  }
  setVodLoadingFlags(providerId: number, series: boolean, movies: boolean) {
    if (series || movies) this.#loadingId = providerId
    else if (this.#loadingId === providerId) this.#loadingId = undefined
  }
  async syncFavoriteFlagsToDatabase() {}
  async scheduleRecentWatchCacheSync() {}
}

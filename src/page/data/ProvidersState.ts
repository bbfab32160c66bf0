import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { activeProvider, type IptvProvider } from '../../core/catalog'
import type { ProviderData } from '../../device/api'

/** The user's lists, and which catalog is shown. */
export class ProvidersState {
  /** Newest first. */
  providers: readonly IptvProvider[] = []
  catalogVersion = 0
  readonly #data: Pick<ProviderData, 'getAllProviders'>
  #reading = 0

  constructor(data: Pick<ProviderData, 'getAllProviders'>) {
    this.#data = data
    makeAutoObservable(this, {
      providers: observableRef,
    })
  }

  get activeProvider(): IptvProvider | undefined {
    return activeProvider(this.providers)
  }

  get activeProviderId(): number | undefined {
    return this.activeProvider?.id
  }

  /** Names what can be loaded now; another list or new items have another name. */
  get edition(): string | undefined {
    const { activeProviderId: id, catalogVersion } = this
    return id === undefined ? undefined : `${id}/${catalogVersion}`
  }

  async reload() {
    const reading = ++this.#reading
    const providers = await this.#data.getAllProviders()
    if (reading === this.#reading) runInAction(() => (this.providers = providers))
  }

  /** Stored items were replaced: what was loaded of them is out of date. */
  itemsChanged() {
    this.catalogVersion++
  }
}

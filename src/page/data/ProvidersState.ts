import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { activeProvider, type IptvProvider } from '../../core/catalog'
import type { ProviderData } from '../../device/api'

/** The user's lists and the state of the active one. */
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

  /** Identifies the content that can be loaded now. Changes with the active list and with its items. */
  get edition(): string | undefined {
    const { activeProviderId: id, catalogVersion } = this
    return id === undefined ? undefined : `${id}/${catalogVersion}`
  }

  async reload() {
    const reading = ++this.#reading
    const providers = await this.#data.getAllProviders()
    if (reading === this.#reading) runInAction(() => (this.providers = providers))
  }

  /** Call when stored items have been replaced: anything loaded from them is outdated. */
  itemsChanged() {
    this.catalogVersion++
  }
}

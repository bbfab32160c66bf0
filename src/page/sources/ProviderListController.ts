import { makeObservable, observableRef, runInAction } from 'mobx'
import type { ProviderListEntry } from '../../core/catalogue'
import type { ProviderData } from '../../device/api'

/** The stored lists by name, as the playlist manager shows them. */
export class ProviderListController {
  entries: readonly ProviderListEntry[] = []
  readonly #data: Pick<ProviderData, 'listProviderEntries'>

  constructor(data: Pick<ProviderData, 'listProviderEntries'>) {
    this.#data = data
    makeObservable(this, { entries: observableRef })
  }

  async refreshProviderList() {
    const entries = await this.#data.listProviderEntries()
    runInAction(() => {
      this.entries = entries
    })
  }
}

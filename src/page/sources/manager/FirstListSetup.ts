import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { newProvider } from '../../../core/catalog'
import { logImport } from '../../../core/importLog'
import type { DataApi } from '../../../device/api'
import type { ImportNotifier } from '../imports/ImportNotifier'
import type { SetupGateState } from '../SetupGateState'
import { emptyFields, isSourceComplete, type ProviderFields, storedFields } from './providerFields'

export interface FirstListServices {
  data: Pick<DataApi, 'saveProvider'>
  imports: Pick<ImportNotifier, 'importNewProvider' | 'error'>
  setupGate: Pick<SetupGateState, 'completeFirstListSetup'>
  tellError(message: string): void
  /** The list is there. */
  close(): void
}

/** What is written about the first list. Its name comes from its address. */
export class FirstListSetup {
  fields: ProviderFields = emptyFields
  busy = false
  #isOnScreen = false
  readonly #services: FirstListServices

  constructor(services: FirstListServices) {
    this.#services = services
    makeAutoObservable(this, { fields: observableRef }, { autoBind: true })
  }

  show(): () => void {
    this.#isOnScreen = true
    return () => {
      this.#isOnScreen = false
    }
  }

  get canImport(): boolean {
    return !this.busy && isSourceComplete(this.fields)
  }

  change(fields: Partial<ProviderFields>) {
    this.fields = { ...this.fields, ...fields }
  }

  async importFirstList() {
    if (!this.canImport) return
    this.busy = true
    const { setupGate, close, tellError } = this.#services
    const isImported = await this.#import()
    runInAction(() => (this.busy = false))
    if (!this.#isOnScreen) return
    if (!isImported) {
      return tellError(this.#services.imports.error ?? 'No se han cargado canales. Revisa los datos.')
    }
    setupGate.completeFirstListSetup()
    close()
  }

  async #import(): Promise<boolean> {
    const { data, imports } = this.#services
    try {
      const provider = await data.saveProvider(newProvider({ ...storedFields(this.fields), isActive: true }))
      return await imports.importNewProvider(provider)
    } catch (error) {
      logImport('importFirstList', error)
      return false
    }
  }
}

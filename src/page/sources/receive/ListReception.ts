/*
 * Takes a list from the code on the screen to the import, and turns both into one stage and one
 * error text. `show` requests a code, whose second callback starts the import with the list that
 * arrived. Leaving ends the code but not a running import, whose result then bypasses the screen.
 */
import { makeAutoObservable, runInAction } from 'mobx'
import type { IptvProvider } from '../../../core/catalog'
import { errorText } from '../../../core/importLog'
import type { HandOversApi } from '../../../device/api'
import { ShownCode } from '../../account/codes/ShownCode'
import type { ImportNotifier } from '../imports/ImportNotifier'
import type { SetupGateState } from '../SetupGateState'

export interface ReceptionServices {
  handOvers: Pick<HandOversApi, 'receiveList'>
  imports: Pick<ImportNotifier, 'importNewProvider' | 'error'>
  setupGate: Pick<SetupGateState, 'completeFirstListSetup'>
  /** Shows an error to users who have already left the screen. */
  tellError(text: string): void
  onProviderReceived(provider: IptvProvider): void
}

/** Waits for a list from a phone and imports it. Leaving the screen doesn't stop a list that is already arriving. */
export class ListReception {
  isImporting = false
  importError: string | undefined = undefined
  readonly code: ShownCode<IptvProvider>
  #isOnScreen = false
  readonly #services: ReceptionServices

  constructor(services: ReceptionServices) {
    this.#services = services
    this.code = new ShownCode(
      listener => services.handOvers.receiveList(listener),
      provider => void this.importPairedProvider(provider),
    )
    // `autoBind` lets methods be passed around without their object. `code` is never reassigned,
    // so it isn't tracked here.
    makeAutoObservable(this, { code: false }, { autoBind: true })
  }

  show(): () => void {
    this.#isOnScreen = true
    this.code.renew()
    return () => {
      this.#isOnScreen = false
      this.code.end()
    }
  }

  get stage(): 'waiting' | 'importing' | 'expired' | 'error' {
    const { phase } = this.code.state
    // Comes first, so that an error left from an earlier import stays hidden while the next list
    // is on its way.
    if (this.isImporting || phase === 'arriving') return 'importing'
    if (phase === 'expired') return 'expired'
    return this.error === undefined ? 'waiting' : 'error'
  }

  get error(): string | undefined {
    const { state } = this.code
    // An import error takes precedence over a failed code. With neither, the result is undefined,
    // which `stage` reads as waiting.
    if (this.importError !== undefined || state.phase !== 'failed') return this.importError
    if (state.step === 'user') return 'Usuario no autenticado. Reinicia la app.'
    return `${state.step === 'code' ? 'Error al crear sesión' : 'Error al guardar la lista'}: ${state.reason}`
  }

  private async importPairedProvider(provider: IptvProvider) {
    const { imports, setupGate, tellError, onProviderReceived } = this.#services
    this.isImporting = true
    let isImported = false
    let error: string | undefined
    try {
      isImported = await imports.importNewProvider(provider)
      if (!isImported) error = imports.error
    } catch (failure) {
      error = `Error al guardar la lista: ${errorText(failure)}`
    }
    // Code after an `await` is outside the MobX action. One new action changes both fields
    // together, so no observer sees the import ended with an outdated error.
    runInAction(() => {
      this.isImporting = false
      this.importError = error
    })
    // Stands before the check for the screen, because an imported list completes the setup even if
    // the user has left.
    if (isImported) setupGate.completeFirstListSetup()
    if (!this.#isOnScreen) return error === undefined ? undefined : tellError(error)
    if (isImported) onProviderReceived(provider)
    // The user stopped the import: nothing has failed, and the new code can receive another list.
    else if (error === undefined) this.code.renew()
  }
}

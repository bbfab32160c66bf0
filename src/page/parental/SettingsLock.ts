import { makeAutoObservable, runInAction } from 'mobx'
import { replaceSnackBar } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { authenticateWithBiometrics, canUseBiometrics } from './authenticateWithBiometrics'
import { knowsPin } from './knowsPin'

type App = Pick<AppObjects, 'device' | 'catalog'>

/** Keeps the settings for the owner of the device, for who has wished so. A TV never locks them. */
export class SettingsLock {
  isLocked = false
  /** Somebody is being asked. */
  isVerifying = false
  readonly #app: App
  readonly #isTvDevice: boolean

  constructor(app: App, isTvDevice: boolean) {
    this.#app = app
    this.#isTvDevice = isTvDevice
    makeAutoObservable(this, {}, { autoBind: true })
    this.lock()
  }

  lock() {
    this.isLocked = this.#app.catalog.preferences.biometricEnabled && !this.#isTvDevice
  }

  async unlock() {
    if (!this.isLocked || this.isVerifying) return
    this.isVerifying = true
    try {
      if (await this.isOwner()) runInAction(() => (this.isLocked = false))
    } finally {
      runInAction(() => (this.isVerifying = false))
    }
  }

  private async isOwner(): Promise<boolean> {
    // Who has removed his fingerprints must get in again to switch this off.
    if (!(await canUseBiometrics(this.#app))) {
      return !(await this.#app.device.platform.parentalPin.exists()) || knowsPin(this.#app, 'PIN Parental')
    }
    const result = await authenticateWithBiometrics(this.#app, 'Desbloquea el acceso a Ajustes')
    if (result === 'lockedOut') replaceSnackBar('Demasiados intentos, inténtalo de nuevo más tarde')
    return result === 'success'
  }
}

import { makeAutoObservable, runInAction } from 'mobx'
import { replaceSnackBar } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { authenticateWithBiometrics, canUseBiometrics } from './authenticateWithBiometrics'
import { knowsPin } from './knowsPin'

type App = Pick<AppObjects, 'device' | 'catalog'>

/** Restricts the settings to the owner of the device, if the user wants that. Never locks them on a TV. */
export class SettingsLock {
  isLocked = false
  /** True while the user is being asked for a fingerprint or PIN. */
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
    // If the device can't recognise its owner, the parental PIN unlocks the settings. Without a PIN they open directly:
    // otherwise the user couldn't switch the lock off.
    if (!(await canUseBiometrics(this.#app))) {
      return !(await this.#app.device.platform.parentalPin.exists()) || knowsPin(this.#app, 'PIN Parental')
    }
    const result = await authenticateWithBiometrics(this.#app, 'Desbloquea el acceso a Ajustes')
    if (result === 'lockedOut') replaceSnackBar('Demasiados intentos, inténtalo de nuevo más tarde')
    return result === 'success'
  }
}

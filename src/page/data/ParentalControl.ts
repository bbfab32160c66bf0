import { makeAutoObservable, runInAction } from 'mobx'
import type { ParentalPinApi } from '../../device/api'
import type { UserPreferencesStore } from './UserPreferencesStore'

/** The lock before adult content. The PIN itself stays on the device. */
export class ParentalControl {
  hasPin = false
  /** Until the player is closed. */
  isUnlocked = false
  readonly #preferences: UserPreferencesStore
  readonly #pin: ParentalPinApi

  constructor(preferences: UserPreferencesStore, pin: ParentalPinApi) {
    this.#preferences = preferences
    this.#pin = pin
    makeAutoObservable(this)
  }

  get isEnabled(): boolean {
    return this.#preferences.current.parentalControlEnabled
  }

  async load() {
    const hasPin = await this.#pin.exists()
    runInAction(() => (this.hasPin = hasPin))
  }

  unlock() {
    this.isUnlocked = true
  }

  /** Without a stored PIN none is right. */
  isRightPin(pin: string): Promise<boolean> {
    return this.#pin.matches(pin)
  }

  /** Switched off, the PIN stays for the next time. */
  async setParentalControl(enabled: boolean, newPin?: string) {
    if (newPin !== undefined) {
      await this.#pin.set(newPin)
      runInAction(() => (this.hasPin = true))
    }
    if (!enabled) runInAction(() => (this.isUnlocked = false))
    await this.#preferences.update({ parentalControlEnabled: enabled })
  }

  async removePin() {
    await this.#pin.remove()
    runInAction(() => (this.hasPin = false))
  }
}

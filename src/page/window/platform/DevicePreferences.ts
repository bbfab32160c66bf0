import { type ObservableMap, observable, runInAction } from 'mobx'
import { log } from '../../../core/log'
import {
  copyOfPreference,
  isSamePreference,
  type Preferences,
  type PreferenceValue,
} from '../../../core/preferences'
import type { PreferenceChange, PreferencesApi } from '../../../device/api'

/** The page's copy of the device's preferences: read synchronously, observable, and written through to the device. */
export class DevicePreferences implements Preferences {
  #device: PreferencesApi
  #values: ObservableMap<string, PreferenceValue> = observable.map({}, { deep: false })
  #subscription?: Disposable

  constructor(device: PreferencesApi) {
    this.#device = device
  }

  /** Loads the stored preferences. Until then, all preferences are undefined. */
  async load() {
    this.close()
    // Sends the subscription before the request for all values. The device answers in order, so no change is lost
    // between the two.
    const follow = async () => {
      this.#subscription = await this.#device.subscribe(change => this.#apply(change))
    }
    const [, stored] = await Promise.all([follow(), this.#device.all()])
    runInAction(() => this.#values.replace(stored))
  }

  get(key: string): PreferenceValue | undefined {
    return copyOfPreference(this.#values.get(key))
  }

  keys(): string[] {
    return [...this.#values.keys()]
  }

  set(key: string, value: PreferenceValue): Promise<void> {
    if (!isSamePreference(this.#values.get(key), value)) this.#apply({ key, value: copyOfPreference(value) })
    return this.#reported(this.#device.set(key, value))
  }

  remove(key: string): Promise<void> {
    this.#apply({ key })
    return this.#reported(this.#device.remove(key))
  }

  /** Stops listening to the device. */
  close() {
    this.#subscription?.[Symbol.dispose]()
  }

  #apply({ key, value }: PreferenceChange) {
    runInAction(() => {
      if (value === undefined) this.#values.delete(key)
      else this.#values.set(key, value)
    })
  }

  /** Logs failures, because many callers change a preference without waiting until it is stored. */
  #reported(saved: Promise<void>): Promise<void> {
    saved.catch(error => log.error('[Preferences]', error))
    return saved
  }
}

import { RpcTarget } from 'capnweb'
import { type Preferences, textPreference } from '../../core/preferences'
import { decodeUserPreferences, userPreferencesKey } from '../../core/userPreferences'
import type { ParentalPinApi } from './api'
import type { Secrets } from './secrets'

const entry = 'parental-pin'

/** The PIN for adult content. It is kept in the secure store, and a window can only try it or change it. */
export class ParentalPin extends RpcTarget implements ParentalPinApi {
  readonly #secrets: Secrets

  constructor(secrets: Secrets) {
    super()
    this.#secrets = secrets
  }

  async exists() {
    return Boolean(await this.#secrets.read(entry))
  }

  async matches(pin: string) {
    const stored = await this.#secrets.read(entry)
    return Boolean(stored) && stored === pin
  }

  async set(pin: string) {
    await this.#secrets.write(entry, String(pin))
  }

  async remove() {
    await this.#secrets.remove(entry)
  }

  /**
   * Moves a PIN that an older version of the player stored in the user's preferences, which every window can read, to
   * the secure store.
   */
  async takeFrom(preferences: Preferences) {
    const record = decodeUserPreferences(textPreference(preferences, userPreferencesKey) ?? '')
    if (!record?.parentalPin) return
    if (!(await this.exists())) await this.set(String(record.parentalPin))
    await preferences.set(userPreferencesKey, JSON.stringify({ ...record, parentalPin: '' }))
  }
}

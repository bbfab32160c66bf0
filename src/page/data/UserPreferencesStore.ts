import { observable, runInAction } from 'mobx'
import { log } from '../../core/log'
import { type Preferences, textPreference } from '../../core/preferences'
import {
  decodeUserPreferences,
  readUserPreferences,
  type UserPreferences,
  userPreferencesKey,
} from '../../core/userPreferences'

export type PreferencesChange =
  Partial<UserPreferences> | ((current: UserPreferences) => Partial<UserPreferences>)

/** The only owner of the user's preferences. Observers redraw only for the fields they read. */
export class UserPreferencesStore {
  readonly current: UserPreferences
  readonly #preferences: Preferences

  constructor(preferences: Preferences) {
    this.#preferences = preferences
    this.current = observable.object(this.#read(), {}, { deep: false })
  }

  /** Applies the change immediately, so that the next one builds on it. Resolves when it is safely stored. */
  async update(change: PreferencesChange) {
    runInAction(() => {
      Object.assign(this.current, typeof change === 'function' ? change(this.current) : change)
    })
    await this.#preferences.set(userPreferencesKey, JSON.stringify(this.current))
  }

  #read(): UserPreferences {
    const text = textPreference(this.#preferences, userPreferencesKey) || '{}'
    const stored = decodeUserPreferences(text)
    if (!stored) {
      // The first change overwrites the unreadable record, so a copy is kept for anyone who wants to recover it.
      const keptAs = `${userPreferencesKey}.unreadable`
      log.warn(`[UserPreferences] unreadable, kept as ${keptAs}`)
      void this.#preferences.set(keptAs, text)
    }
    return readUserPreferences(stored ?? {})
  }
}

import { RpcTarget } from 'capnweb'
import {
  copyOfPreference,
  isSamePreference,
  type Preferences,
  type PreferenceValue,
} from '../../core/preferences'
import type { PreferenceChange, PreferencesApi } from './api'
import { readIfThere, StateFile, setAside } from './files'
import { Listeners, Subscription } from './remote'

/** The device's preferences: one JSON object in a file, kept in memory so that reading never waits. */
export class StoredPreferences implements Preferences {
  readonly changes = new Listeners<PreferenceChange>()
  #values: Map<string, PreferenceValue>
  #file: StateFile

  private constructor(path: string, values: Map<string, PreferenceValue>) {
    this.#values = values
    this.#file = new StateFile(path, () => JSON.stringify(Object.fromEntries(values), null, 1))
  }

  static async open(path: string): Promise<StoredPreferences> {
    return new StoredPreferences(path, await readValues(path))
  }

  get(key: string): PreferenceValue | undefined {
    return copyOfPreference(this.#values.get(key))
  }

  keys(): string[] {
    return [...this.#values.keys()]
  }

  set(key: string, value: PreferenceValue): Promise<void> {
    if (!isPreferenceValue(value)) return Promise.reject(new TypeError(`"${key}" can't have this value`))
    if (isSamePreference(this.#values.get(key), value)) return this.#file.flush()
    this.#values.set(key, copyOfPreference(value))
    return this.#changed({ key, value })
  }

  remove(key: string): Promise<void> {
    if (!this.#values.delete(key)) return this.#file.flush()
    return this.#changed({ key })
  }

  /** Resolves when everything is on disk: wait for this before the process ends. */
  flush(): Promise<void> {
    return this.#file.flush()
  }

  #changed(change: PreferenceChange) {
    this.changes.emit(change)
    return this.#file.save()
  }
}

/** A window's access to the preferences. */
export class WindowPreferences extends RpcTarget implements PreferencesApi {
  #preferences: StoredPreferences
  #changing = false

  constructor(preferences: StoredPreferences) {
    super()
    this.#preferences = preferences
  }

  async all() {
    const preferences = this.#preferences
    return Object.fromEntries(preferences.keys().map(key => [key, preferences.get(key)!]))
  }

  set(key: string, value: PreferenceValue) {
    return this.#change(() => this.#preferences.set(String(key), value))
  }

  remove(key: string) {
    return this.#change(() => this.#preferences.remove(String(key)))
  }

  async subscribe(listener: (change: PreferenceChange) => void) {
    const window = new Listeners<PreferenceChange>()
    const told = window.add(listener)
    const asked = this.#preferences.changes.add(change => {
      if (!this.#changing) window.emit(change)
    })
    return new Subscription(() => {
      asked[Symbol.dispose]()
      told[Symbol.dispose]()
    })
  }

  /**
   * Makes a change without notifying this window. Listeners are called synchronously, so `#changing` only has to be set
   * until `change` returns.
   */
  #change(change: () => Promise<void>) {
    this.#changing = true
    try {
      return change()
    } finally {
      this.#changing = false
    }
  }
}

async function readValues(path: string): Promise<Map<string, PreferenceValue>> {
  const stored = await readIfThere(path)
  if (!stored) return new Map()
  try {
    const entries = Object.entries(JSON.parse(stored.toString('utf8')) as Record<string, unknown>)
    return new Map(entries.filter((entry): entry is [string, PreferenceValue] => isPreferenceValue(entry[1])))
  } catch {
    await setAside(path)
    return new Map()
  }
}

function isPreferenceValue(value: unknown): value is PreferenceValue {
  if (typeof value === 'number') return Number.isFinite(value)
  if (Array.isArray(value)) return value.every(entry => typeof entry === 'string')
  return typeof value === 'string' || typeof value === 'boolean'
}

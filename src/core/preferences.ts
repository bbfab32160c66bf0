export type PreferenceValue = string | boolean | number | string[]

/**
 * Small named settings that survive a restart. Reads never wait: the device keeps the settings in memory, and the page
 * keeps a copy. A change is visible immediately; its promise resolves when it is safely on disk.
 */
export interface Preferences {
  get(key: string): PreferenceValue | undefined
  set(key: string, value: PreferenceValue): Promise<void>
  remove(key: string): Promise<void>
  keys(): string[]
}

/** Copies lists on their way into and out of a store, so that a caller can't modify the stored one. */
export function copyOfPreference<T extends PreferenceValue | undefined>(value: T): T {
  return Array.isArray(value) ? ([...value] as T) : value
}

export function isSamePreference(
  one: PreferenceValue | undefined,
  other: PreferenceValue | undefined,
): boolean {
  if (!Array.isArray(one) || !Array.isArray(other)) return one === other
  return one.length === other.length && one.every((entry, index) => entry === other[index])
}

export function textPreference(preferences: Preferences, key: string): string | undefined {
  const value = preferences.get(key)
  return typeof value === 'string' ? value : undefined
}

export function flagPreference(preferences: Preferences, key: string): boolean | undefined {
  const value = preferences.get(key)
  return typeof value === 'boolean' ? value : undefined
}

export function numberPreference(preferences: Preferences, key: string): number | undefined {
  const value = preferences.get(key)
  return typeof value === 'number' ? value : undefined
}

export function listPreference(preferences: Preferences, key: string): string[] | undefined {
  const value = preferences.get(key)
  return Array.isArray(value) ? value : undefined
}

/** Preferences kept only in memory, for tests and the gallery. */
export function memoryPreferences(initial: Record<string, PreferenceValue> = {}): Preferences {
  const values = new Map(Object.entries(initial))
  return {
    get: key => values.get(key),
    set: async (key, value) => void values.set(key, value),
    remove: async key => void values.delete(key),
    keys: () => [...values.keys()],
  }
}

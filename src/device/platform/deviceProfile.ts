import { randomBytes } from 'node:crypto'
import { type Preferences, textPreference } from '../../core/preferences'
import type { DeviceProfile } from './api'

const idKey = 'device_id'

export function deviceProfile(
  options: { kind: string; manufacturer: string },
  preferences: Preferences,
  environment: NodeJS.ProcessEnv = process.env,
): DeviceProfile {
  return {
    id: textPreference(preferences, idKey) ?? newId(preferences),
    isTvDevice: options.kind === 'tv',
    manufacturer: options.manufacturer,
    locale: deviceLocale(environment),
    chosenLocale: localeOf(environment.TELVANE_LOCALE),
  }
}

function newId(preferences: Preferences) {
  const id = randomBytes(8).toString('hex').toUpperCase()
  void preferences.set(idKey, id)
  return id
}

/**
 * The locale from the first setting that names one, such as "es_ES.UTF-8" or "es-ES"; "en-US" if there is none, or if
 * "C" or "POSIX" comes first.
 */
function deviceLocale({ TELVANE_LOCALE, LC_ALL, LC_MESSAGES, LANG }: NodeJS.ProcessEnv): string {
  for (const name of [TELVANE_LOCALE, LC_ALL, LC_MESSAGES, LANG]) {
    if (/^(C|POSIX)\b/.test(name ?? '')) break
    const locale = localeOf(name)
    if (locale) return locale
  }
  return 'en-US'
}

/** Undefined if the setting names no language. */
function localeOf(name = ''): string | undefined {
  try {
    return Intl.getCanonicalLocales(name.replace(/[.@].*/, '').replaceAll('_', '-') || [])[0]
  } catch {
    return undefined
  }
}

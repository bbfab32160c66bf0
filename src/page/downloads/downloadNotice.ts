import { numberPreference, type Preferences } from '../../core/preferences'

const versionKey = 'telvane.download_disclaimer.accepted_version'
const timeKey = 'telvane.download_disclaimer.accepted_at_epoch_ms'
const presentVersion = 2

/** Whether and when the user accepted the notice that is shown before the first download. */
export function downloadNotice(preferences: Preferences): Acceptance {
  const version = numberPreference(preferences, versionKey) ?? 0
  return { isAccepted: version >= presentVersion, version, at: numberPreference(preferences, timeKey) }
}

export interface Acceptance {
  isAccepted: boolean
  version: number
  /** Milliseconds since 1970. */
  at: number | undefined
}

export async function acceptDownloadDisclaimer(preferences: Preferences) {
  await Promise.all([preferences.set(versionKey, presentVersion), preferences.set(timeKey, Date.now())])
}

/** Makes the notice appear again before the next download. */
export async function revokeDownloadDisclaimer(preferences: Preferences) {
  await Promise.all([preferences.remove(versionKey), preferences.remove(timeKey)])
}

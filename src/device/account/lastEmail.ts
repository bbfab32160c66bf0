import { lastEmailKey } from '../../core/account/lastEmail'
import { type Preferences, textPreference } from '../../core/preferences'
import type { Secrets } from '../platform/secrets'
import { secretKeyOf } from './TelvaneCloud'

const serviceKey = 'login_last_service'

/**
 * Returns the address of the shared service that the player used last, if the user is still signed in there. Ignores
 * Firebase projects: their SDK is installed only if the start command names one.
 */
export async function lastSharedService(preferences: Preferences, secrets: Secrets) {
  const last = textPreference(preferences, serviceKey)
  return last?.startsWith('http') && (await secrets.read(secretKeyOf(last))) ? last : undefined
}

/**
 * Makes the sign-in suggest the email address last used with this service. Addresses are stored separately for each
 * service, because a user of one is unknown to the others.
 */
export async function chooseLastEmail(preferences: Preferences, service: string) {
  const last = textPreference(preferences, serviceKey)
  if (last === service) return
  const email = textPreference(preferences, lastEmailKey)
  if (last !== undefined && email !== undefined) {
    await preferences.set(`${lastEmailKey} ${last}`, email)
    await preferences.set(lastEmailKey, textPreference(preferences, `${lastEmailKey} ${service}`) ?? '')
  }
  await preferences.set(serviceKey, service)
}

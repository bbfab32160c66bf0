import { sessionEndedError } from '../../../cloud/api'
import { CloudError, isCloudError } from '../../../core/account/cloudError'

/** The player's codes for refusals that the service names differently. */
const authRefusals: Record<string, string> = {
  timeout: 'network-request-failed',
  'missing-email': 'invalid-email',
  'missing-password': 'weak-password',
  'password-does-not-meet-requirements': 'weak-password',
  'invalid-login-credentials': 'invalid-credential',
}

const endsOfSession = ['user-token-expired', 'invalid-user-token']

/** Codes which only mean that the service didn't answer. */
const unreachable = ['unknown', 'internal', 'deadline-exceeded', 'cancelled']

/** Turns any error from the service into one that the player knows. */
export function cloudErrorOf(error: unknown, service: CloudError['service']): CloudError {
  if (isCloudError(error)) return error
  const { code: named = '', message = '', details } = (error ?? {}) as Partial<Refusal>
  // Our own functions state the exact reason for a refusal.
  if (details?.service && details.code) {
    return new CloudError(details.service, details.code, message.replace(/ \[\d+\]$/, ''))
  }
  const [owner, code = ''] = named.includes('/') ? named.split('/') : ['', named]
  if (owner === 'auth') {
    if (endsOfSession.includes(code)) return sessionEndedError()
    return new CloudError('auth', (Object.hasOwn(authRefusals, code) && authRefusals[code]) || code)
  }
  if (code && !unreachable.includes(code)) return new CloudError(service, code, message)
  return new CloudError(service, service === 'auth' ? 'network-request-failed' : 'unavailable', message)
}

interface Refusal {
  code: string
  message: string
  details?: { service?: CloudError['service']; code?: string }
}

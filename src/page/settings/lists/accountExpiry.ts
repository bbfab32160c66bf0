import { formatShortDate } from '../../../core/time/dateText'

const hour = 60 * 60_000

/**
 * Days until the account expires: the remaining whole hours, rounded up to days. 0 in the last hour before it expires
 * and in the first 24 hours after.
 */
export const daysLeft = (expiresAt: number, now = Date.now()): number =>
  Math.ceil(Math.trunc((expiresAt - now) / hour) / 24)

export type ExpiryTone = 'over' | 'soon' | 'later'

export const expiryTone = (days: number): ExpiryTone => (days < 0 ? 'over' : days <= 3 ? 'soon' : 'later')

/** "Expira en 12 días (05/03/2025)" */
export const expiryText = (expiresAt: number, now?: number): string =>
  `${expiryWords(daysLeft(expiresAt, now))} (${formatShortDate(expiresAt)})`

function expiryWords(days: number): string {
  if (days < 0) return 'Expirada'
  if (days <= 0) return 'Expira hoy'
  return days === 1 ? 'Expira mañana' : `Expira en ${days} días`
}

/** Short form, for a line with other details of the list. */
export function shortExpiryText(days: number): string {
  if (days < 0) return 'expirada'
  return days <= 0 ? 'expira hoy' : `${days} d restantes`
}

import { expect, test } from 'vitest'
import { daysLeft, expiryText, expiryTone, shortExpiryText } from './accountExpiry'

const now = new Date(2026, 2, 5, 12).getTime()
const hour = 60 * 60_000

test.each([
  [-24, 'Expirada (04/03/2026)', 'expirada', 'over'],
  [-11, 'Expira hoy (05/03/2026)', 'expira hoy', 'soon'],
  [0.5, 'Expira hoy (05/03/2026)', 'expira hoy', 'soon'],
  [23, 'Expira mañana (06/03/2026)', '1 d restantes', 'soon'],
  [48, 'Expira en 2 días (07/03/2026)', '2 d restantes', 'soon'],
  [96, 'Expira en 4 días (09/03/2026)', '4 d restantes', 'later'],
])('describes an account that expires in %d hours', (hours, text, short, tone) => {
  const expiresAt = now + hours * hour
  const days = daysLeft(expiresAt, now)
  expect([expiryText(expiresAt, now), shortExpiryText(days), expiryTone(days)]).toEqual([text, short, tone])
})

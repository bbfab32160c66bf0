import type { StreamItem } from '../../core/catalogue'
import { isAdultItem } from '../../core/titles/adult'
import type { AppObjects } from '../app/AppObjects'
import { showParentalPinDialog } from './showParentalPinDialog'

/**
 * Whether the item may be seen now: adult items wait for the parental PIN. Asked before every way to a picture, small
 * previews too.
 */
export async function checkParentalForItem(app: AppObjects, item: StreamItem): Promise<boolean> {
  return !app.catalog.parental.isEnabled || !isAdultItem(item) || (await ensureParentalUnlock(app))
}

let pending: Promise<boolean> | undefined

/** Once unlocked, adult content stays so until the player is closed. */
export function ensureParentalUnlock(app: AppObjects): Promise<boolean> {
  // Two taps are one question.
  pending ??= unlockParentalContent(app).finally(() => (pending = undefined))
  return pending
}

async function unlockParentalContent({ catalog }: AppObjects): Promise<boolean> {
  const { parental } = catalog
  if (parental.isUnlocked) return true
  const pin = await showParentalPinDialog('PIN Parental')
  if (!pin || !(await parental.isRightPin(pin))) return false
  parental.unlock()
  return true
}

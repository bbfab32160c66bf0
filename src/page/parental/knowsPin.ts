import type { AppObjects } from '../window/AppObjects'
import { refusePin, showParentalPinDialog } from './showParentalPinDialog'

/** Asks for the parental PIN, and shows an error if it is wrong. */
export async function knowsPin(
  { catalog: { parental } }: Pick<AppObjects, 'catalog'>,
  title: string,
): Promise<boolean> {
  const pin = await showParentalPinDialog(title)
  if (pin === undefined) return false
  const isRight = await parental.isRightPin(pin)
  if (!isRight) refusePin('PIN incorrecto')
  return isRight
}

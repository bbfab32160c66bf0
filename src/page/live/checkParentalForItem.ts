import type { StreamItem } from '../../core/catalogue'
import { isAdultItem } from '../../core/titles/adult'
import type { AppObjects } from '../app/AppObjects'

/** Whether the item may be seen now. Asked before every way to a picture, small previews too. */
export async function checkParentalForItem({ catalog }: AppObjects, item: StreamItem): Promise<boolean> {
  const { isEnabled, isUnlocked } = catalog.parental
  return !isEnabled || isUnlocked || !isAdultItem(item)
}

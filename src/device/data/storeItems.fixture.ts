import type { StreamItem } from '../../core/catalog'
import type { ArrivingItems } from './catalogWriter'

/** Writes items like an import: either all of them, or none if something fails. */
export async function storeItems(arriving: ArrivingItems, items: readonly StreamItem[]) {
  try {
    await arriving.put(items)
    await arriving.finish()
  } catch (error) {
    await arriving.discard()
    throw error
  }
}

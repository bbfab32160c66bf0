import type { StreamItem } from '../../core/catalog'
import type { ArrivingItems } from './catalogWriter'

/** Writes items as an import does: all of them, or none when something fails. */
export async function storeItems(arriving: ArrivingItems, items: readonly StreamItem[]) {
  try {
    await arriving.put(items)
    await arriving.finish()
  } catch (error) {
    await arriving.discard()
    throw error
  }
}

import type { StreamItem } from '../../core/catalog'
import type { StreamData } from '../../device/api'

const isRowId = (key: string) => /^\d+$/.test(key)

/** The stored items of a provider with the given keys: `streamItemKey` or, in old records, row ids. */
export async function itemsWithKeys(
  data: Pick<StreamData, 'getStreamsByIds' | 'getStreamsInKeySet'>,
  providerId: number,
  keys: readonly string[],
): Promise<StreamItem[]> {
  const rowIds = keys.filter(isRowId).map(Number)
  const addresses = keys.filter(key => !isRowId(key))
  const [byAddress, byRow] = await Promise.all([
    addresses.length ? data.getStreamsInKeySet(providerId, addresses) : [],
    rowIds.length ? data.getStreamsByIds(rowIds) : [],
  ])
  const found = [...byAddress, ...byRow.filter(item => item.providerId === providerId)]
  return [...new Map(found.map(item => [item.id, item])).values()]
}

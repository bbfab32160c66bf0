/*
 * For each kind, loads a limited page from each group, shuffles it and merges the pages in rounds,
 * so that one big group can't crowd out the others.
 */
import type { StreamItem, StreamType } from '../../core/catalog'
import { seededRandom, shuffled } from '../../core/random'
import type { DataApi } from '../data/api'
import type { FavoriteGroupRequest, FavoriteGroupSample } from './api'

type Data = Pick<DataApi, 'findStreamsPage'>

/** Picks titles from each group in turn, in an order that depends on the seed. */
export async function sampleFavoriteGroupTitles(
  data: Data,
  { providerId, movieGroups, seriesGroups, limit, seed }: FavoriteGroupRequest,
): Promise<FavoriteGroupSample> {
  const random = seededRandom(seed)
  const pick = async (type: StreamType, groups: string[]) => {
    const names = groups.map(name => name.trim()).filter(Boolean)
    if (!names.length || limit < 1) return []
    const perGroup = suggestionsPerGroupLimit(names.length, limit)
    const lists: StreamItem[][] = []
    for (const group of shuffled(names, random)) {
      lists.push(shuffled(await data.findStreamsPage({ providerId, type, group, limit: perGroup }), random))
    }
    return roundRobinPickItems(lists, limit)
  }
  // Both picks draw from the same `random`, so the films must finish first. In parallel, the order
  // of draws would depend on how fast the queries return.
  return { movies: await pick('movie', movieGroups), series: await pick('series', seriesGroups) }
}

/**
 * With a limit of 20, 3 groups load 20 titles each, 1 group 48 rather than 60, and 10 groups 8
 * rather than 6.
 */
const suggestionsPerGroupLimit = (groups: number, limit: number) =>
  Math.max(8, Math.min(48, Math.ceil((3 * limit) / groups)))

function roundRobinPickItems(lists: StreamItem[][], limit: number): StreamItem[] {
  const picked = new Map<number, StreamItem>()
  const rounds = Math.max(...lists.map(list => list.length))
  for (let round = 0; round < rounds; round++) {
    for (const { [round]: item } of lists) {
      // An item found in several groups counts once. Lists that have run out give undefined.
      if (item && picked.size < limit) picked.set(item.id, item)
    }
  }
  return [...picked.values()]
}

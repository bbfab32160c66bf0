import { setImmediate as nextTurn } from 'node:timers/promises'
import type { StreamItem } from '../../core/catalog'
import { filterGroupNamesByPrefix } from '../../core/groups/prefixFilter'
import { groupsCalled } from '../../core/search/groupsCalled'
import { countryBehind } from '../../core/titles/nameLabels'
import { readName } from '../../core/titles/readName'
import { titleKey } from '../../core/titles/sameTitle'
import { readShown, shownYear } from '../../core/titles/shownTitle'
import type { LatestAdditionsRequest } from './api'
import type { Connection } from './connection'
import { currentEdition, numbersOf } from './editions'
import { groupsIn } from './search/groupItems'
import { getStreamsByIds } from './streams'

interface Addition {
  id: number
  added: number
  hasPicture: number
}

const rowsPerTurn = 10_000
/** Number of items read for each title wanted: a list may have a title in many qualities. */
const copies = 6

/**
 * Returns the provider's latest additions, each title once, those with a picture first. Items without a date are
 * ordered by the number that follows the account in their address: later titles have higher numbers. In lists without
 * an account, items further down count as newer. Reads the list in batches, so that other requests can be answered in
 * between.
 */
export async function findLatestAdditions(
  connection: Connection,
  request: LatestAdditionsRequest,
): Promise<StreamItem[]> {
  const { providerId, type, limit } = request
  const edition = currentEdition(connection, providerId, type)
  if (edition === undefined) return []
  const [first, last] = numbersOf(edition)
  const wanted = limit * copies
  const shownGroups = groupsOf(connection, edition, request)
  let latest: Addition[] = []
  for (let before = last + 1; ; ) {
    const rows = connection.all<Addition>(
      `SELECT id, CAST(coalesce(
           json_extract(additionalInfoJson, '$.added'),
           substr(url, nullif(instr(url, ':password/'), 0) + length(':password/')),
           0
         ) AS INTEGER) AS added,
         ifnull(logo, '') <> '' AS hasPicture
       FROM StreamItem WHERE id >= ? AND id < ? AND isAdultContent = 0
         ${shownGroups ? 'AND groupId IN (SELECT value FROM json_each(?))' : ''} ORDER BY id DESC LIMIT ?`,
      first,
      before,
      ...(shownGroups ? [JSON.stringify(shownGroups)] : []),
      rowsPerTurn,
    )
    latest = [...latest, ...rows]
      .sort((a, b) => b.hasPicture - a.hasPicture || b.added - a.added || b.id - a.id)
      .slice(0, wanted)
    if (rows.length < rowsPerTurn) break
    before = rows.at(-1)!.id
    await nextTurn()
  }
  const items = getStreamsByIds(
    connection,
    latest.map(({ id }) => id),
  )
  const isNear = (year?: number, other?: number) => !year || !other || Math.abs(year - other) <= 1
  const readOf = (item: StreamItem) => {
    const { title, year } = readName(item.name)
    const keyOf = (name: string) => [titleKey(name), countryBehind(item.name)].join(' ')
    return { title: keyOf(title), year, shown: keyOf(readShown(item).title), shownYear: shownYear(item) }
  }
  const seen: ReturnType<typeof readOf>[] = []
  const isNew = (item: StreamItem) => {
    const one = readOf(item)
    const isKnown = seen.some(
      other =>
        // "Dune 2021" and "Dune (2021)" are the same film.
        (other.year && other.year === one.year && other.title === one.title) ||
        // So are "Argentina, 1985" and "Argentina, 1985 (2022)", but not "Robin Hood (2010)" and "Robin Hood (2018)".
        (other.shown === one.shown && isNear(other.shownYear, one.shownYear)),
    )
    seen.push(one)
    return !isKnown
  }
  return items.filter(isNew).slice(0, limit)
}

/**
 * The groups that pass the user's filter and have one of the requested words in their name. Undefined means all groups.
 */
function groupsOf(connection: Connection, edition: number, { filter, called }: LatestAdditionsRequest) {
  if (!called && filter.include.length + filter.exclude.length === 0) return undefined
  const all = groupsIn(connection, edition)
  const shown = new Set(
    filterGroupNamesByPrefix(
      all.map(({ name }) => name),
      filter,
    ),
  )
  const groups = all.filter(({ name }) => shown.has(name))
  return called ? called.flatMap(name => groupsCalled(groups, name)) : groups.map(({ id }) => id)
}

import type { StreamType } from '../catalog'
import { normalizedGroupPrefix } from './prefixFilter'

/** A group that a re-import has put in another section, as when films used to be among the channels. */
export interface MovedGroup {
  name: string
  from: StreamType
  /** The types that its items have now. May include `from`. */
  to: StreamType[]
  /** Those of them that had no group with the same prefix before. */
  withNewPrefix: StreamType[]
}

/** The types of the items in each group of a list. */
type TypesByGroup = ReadonlyMap<string, readonly StreamType[]>

export function movedGroups(before: TypesByGroup, now: TypesByGroup): MovedGroup[] {
  const prefixOf = (type: StreamType, name: string) => `${type} ${normalizedGroupPrefix(name)}`
  const prefixes = new Set([...before].flatMap(([name, types]) => types.map(type => prefixOf(type, name))))
  return [...now].flatMap(([name, types]) => {
    const typesBefore = before.get(name) ?? []
    const arrived = types.filter(type => !typesBefore.includes(type))
    if (!arrived.length) return []
    const withNewPrefix = arrived.filter(type => !prefixes.has(prefixOf(type, name)))
    return typesBefore.map(from => {
      const to = types.includes(from) ? [from, ...arrived] : arrived
      return { name, from, to, withNewPrefix }
    })
  })
}

/** Whether a prefix hidden among the items of type `from` should now be hidden among those of type `to`, too. */
export const hasPrefixMoved = (
  moved: readonly MovedGroup[],
  prefix: string,
  from: StreamType,
  to: StreamType,
): boolean =>
  moved.some(
    group =>
      group.from === from &&
      group.withNewPrefix.includes(to) &&
      normalizedGroupPrefix(group.name) === normalizedGroupPrefix(prefix),
  )

import type { StreamType } from '../catalog'
import { wordsOf } from '../titles/words'
import { groupPrefixOf, normalizedGroupPrefix } from './prefixFilter'

/** A group that a re-import has renamed, or put in another section, as when films used to be among the channels. */
export interface MovedGroup {
  name: string
  /** Missing if the name hasn't changed. */
  newName?: string
  from: StreamType
  /** The types that its items have now. May include `from`. */
  to: StreamType[]
  /** The types in `to` where the group's prefix is new. Filters that contain the old prefix need the new one, too. */
  withNewPrefix: StreamType[]
}

/** The types of the items in each group of a list. */
type TypesByGroup = ReadonlyMap<string, readonly StreamType[]>

export function movedGroups(before: TypesByGroup, now: TypesByGroup): MovedGroup[] {
  const prefixOf = (type: StreamType, name: string) => `${type} ${normalizedGroupPrefix(name)}`
  const prefixes = new Set([...before].flatMap(([name, types]) => types.map(type => prefixOf(type, name))))
  const resorted = [...now].flatMap(([name, types]) => {
    const typesBefore = before.get(name) ?? []
    const arrived = types.filter(type => !typesBefore.includes(type))
    if (!arrived.length) return []
    const withNewPrefix = arrived.filter(type => !prefixes.has(prefixOf(type, name)))
    return typesBefore.map(from => {
      const to = types.includes(from) ? [from, ...arrived] : arrived
      return { name, from, to, withNewPrefix }
    })
  })
  return [...resorted, ...renamedGroups(before, now)]
}

/**
 * Finds groups whose names still have the same words, but other symbols: "ES ★ Deportes" instead of "ES| Deportes". If
 * several groups have the same words, such as "Canal" and "Canal+", assumes that they are still in the same order.
 */
function renamedGroups(before: TypesByGroup, now: TypesByGroup): MovedGroup[] {
  const gone = [...before].filter(([name]) => !now.has(name) && wordsIn(name))
  if (!gone.length) return []
  const keyOf = (type: StreamType, name: string) => `${type} ${wordsIn(name)}`
  const added = new Map<string, string[]>()
  for (const [name, types] of now) {
    if (before.has(name)) continue
    for (const key of types.map(type => keyOf(type, name))) added.set(key, [...(added.get(key) ?? []), name])
  }
  return gone.flatMap(([name, types]) =>
    types.flatMap(from => {
      const key = keyOf(from, name)
      const [newName, ...others] = added.get(key) ?? []
      if (newName === undefined) return []
      if (others.length) added.set(key, others)
      return [{ name, newName, from, to: [from], withNewPrefix: hasNewPrefix(name, newName) ? [from] : [] }]
    }),
  )
}

const wordsIn = (text: string) => wordsOf(text).join(' ')

/** True if "ES" has become "┃ES┃". False if it has become "★", which groups in other languages may have, too. */
function hasNewPrefix(name: string, newName: string): boolean {
  const [prefix, newPrefix] = [normalizedGroupPrefix(name), normalizedGroupPrefix(newName)]
  const words = wordsIn(prefix)
  return prefix !== newPrefix && !!words && wordsIn(newPrefix).startsWith(words)
}

/** Returns the prefixes that a filter for type `to` needs after a re-import if the one for `from` had `prefix`. */
export function prefixesToday(
  moved: readonly MovedGroup[],
  prefix: string,
  from: StreamType,
  to: StreamType,
): string[] {
  const groups = moved.filter(
    group =>
      group.from === from &&
      group.withNewPrefix.includes(to) &&
      normalizedGroupPrefix(group.name) === normalizedGroupPrefix(prefix),
  )
  const prefixes = groups.map(({ newName }) => (newName === undefined ? prefix : groupPrefixOf(newName)))
  return from === to ? [prefix, ...prefixes] : prefixes
}

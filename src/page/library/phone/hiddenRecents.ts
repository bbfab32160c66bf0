import { type StreamItem, streamItemKeys } from '../../../core/catalog'

/**
 * When each item was removed from the list of recently watched items. The keys are those of `streamItemKey`; older
 * entries use the database row's id.
 */
export type HiddenRecents = Readonly<Record<string, number>>

/** Parses the stored preference and ignores invalid entries. */
export function readHiddenRecents(text: string | undefined): HiddenRecents {
  const stored = decoded(text)
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return {}
  const entries = Object.entries(stored).map(([key, time]) => [key.trim(), timeOf(time)] as const)
  return Object.fromEntries(entries.filter(([key, time]) => key && time > 0))
}

/** True if the item was hidden and hasn't been watched since. */
export function isHiddenRecent(
  hidden: HiddenRecents,
  item: Pick<StreamItem, 'id' | 'url'>,
  watchedAt: number,
): boolean {
  const hiddenAt = streamItemKeys(item).flatMap(key => hidden[key] ?? [])[0]
  return hiddenAt !== undefined && hiddenAt >= watchedAt
}

function decoded(text: string | undefined): unknown {
  try {
    return JSON.parse(text ?? '')
  } catch {
    return undefined
  }
}

function timeOf(stored: unknown): number {
  if (typeof stored === 'string' && /^\s*\d+\s*$/.test(stored)) return Number(stored)
  return typeof stored === 'number' ? Math.trunc(stored) : 0
}

import type { WatchHistory } from '../../../../core/catalog'
import { shownTitle } from '../../../../core/titles/shownTitle'
import { isWatchFinished } from '../../../../core/watching/resume'

export interface LastWatchedLine {
  /** For example "E05 · Piloto". */
  label: string
  watchedFraction?: number
  remainingSeconds?: number
}

/** The episode watched last, unless it is finished. Contains the progress only if the episode's length is known. */
export function lastWatchedLine(newestFirst: readonly WatchHistory[]): LastWatchedLine | undefined {
  const [record] = newestFirst
  if (!record?.displayName || isWatchFinished(record)) return undefined
  const { lastPosition, totalDuration } = record
  const label = shownTitle({ name: record.displayName })
  if (totalDuration < 1 || lastPosition < 1) return { label }
  return {
    label,
    watchedFraction: lastPosition / totalDuration,
    remainingSeconds: totalDuration - lastPosition,
  }
}

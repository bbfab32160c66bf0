import type { WatchHistory } from '../catalog'
import type { EpisodePlace, Seasons } from '../player/episodes'
import { sortedSeasonLabels } from '../titles/seasons'

type Progress = Pick<WatchHistory, 'episodeId' | 'isFinished' | 'lastPosition' | 'totalDuration'>

/** 95 % of a known length. */
const isNearEnd = ({ lastPosition, totalDuration }: Progress) =>
  totalDuration >= 1 && lastPosition * 100 >= totalDuration * 95

export function isWatchFinished(record: Progress | undefined): boolean {
  return record !== undefined && (record.isFinished || isNearEnd(record))
}

/** From 0 to 1; nothing for what was never begun, is finished, or has no known length. */
export function watchedPart(record: Progress | undefined): number | undefined {
  if (!record || isWatchFinished(record) || record.totalDuration <= 0 || record.lastPosition <= 0)
    return undefined
  return Math.min(1, record.lastPosition / record.totalDuration)
}

const canResume = (record: Progress) => record.lastPosition >= 1 && !isWatchFinished(record)

/** Where the homes go on with what a record tells of. On TVs a title of unknown length begins anew. */
export function recordResumeSeconds(record: Progress, { isTv }: { isTv: boolean }): number | undefined {
  return canResume(record) && (!isTv || record.totalDuration >= 1) ? record.lastPosition : undefined
}

/**
 * The second where a film can be resumed, if there is one. Phones also look at older records, a TV only at the latest.
 */
export function filmResumeSeconds(
  newestFirst: readonly Progress[],
  { latestOnly = false } = {},
): number | undefined {
  const records = newestFirst.filter(({ episodeId }) => !episodeId.trim())
  return (latestOnly ? records.slice(0, 1) : records).find(canResume)?.lastPosition
}

/**
 * The same for an episode, of which only the latest record counts. Phones offer to resume it near its end, too: what
 * follows the story there may be wanted.
 */
export function episodeResumeSeconds(
  newestFirst: readonly Progress[],
  episode: string,
  { alsoNearEnd = false } = {},
): number | undefined {
  const record = newestFirst.find(({ episodeId }) => episodeId.trim() === episode.trim())
  if (!record || record.isFinished || record.lastPosition < 1) return undefined
  return alsoNearEnd || !isNearEnd(record) ? record.lastPosition : undefined
}

/** The episode with which phones go on: the one left last of those that can be resumed and that are still there. */
export function episodeToGoOnWith(
  newestFirst: readonly Progress[],
  seasons: Seasons,
): EpisodePlace | undefined {
  const labels = sortedSeasonLabels(seasons)
  for (const record of newestFirst.filter(canResume)) {
    const id = record.episodeId.trim()
    for (const seasonKey of id ? labels : []) {
      const index = seasons[seasonKey]!.findIndex(episode => episode.id === id)
      if (index >= 0) return { seasonKey, index }
    }
  }
  return undefined
}

/** Where the TV opens a series: at its latest unfinished episode, or at least in that season. */
export function unfinishedEpisodePlace(
  newestFirst: readonly (Progress & Pick<WatchHistory, 'seasonNumber'>)[],
  seasons: Seasons,
): EpisodePlace | undefined {
  const record = newestFirst.find(({ isFinished }) => !isFinished)
  const seasonKey = String(record?.seasonNumber || '')
  const episodes = seasons[seasonKey]
  if (!record || !episodes) return undefined
  return {
    seasonKey,
    index: Math.max(
      0,
      episodes.findIndex(({ id }) => id === record.episodeId.trim()),
    ),
  }
}

/** Whether a series that the TV opens to go on does so with this episode: the one left last, before its end. */
export function wasLeftAtEpisode(newestFirst: readonly Progress[], episode: string): boolean {
  const record = newestFirst.find(({ isFinished }) => !isFinished)
  return record !== undefined && record.episodeId.trim() === episode.trim() && canResume(record)
}

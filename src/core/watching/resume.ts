import type { WatchHistory } from '../catalog'
import { type EpisodePlace, nextEpisodePlace, type Seasons, seasonNumberOf } from '../player/episodes'
import { isSpecials, sortedSeasonKeys } from '../titles/seasons'

type Progress = Pick<WatchHistory, 'episodeId' | 'isFinished' | 'lastPosition' | 'totalDuration'>

/** 95 % of a known length. */
const isNearEnd = ({ lastPosition, totalDuration }: Omit<Progress, 'episodeId'>) =>
  totalDuration >= 1 && lastPosition * 100 >= totalDuration * 95

export function isWatchFinished(record: Omit<Progress, 'episodeId'> | undefined): boolean {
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

/**
 * The episode with which a series goes on: the one watched last or, once that is over, the next. Undefined after the
 * last one, and for who has never begun.
 */
export function episodeToGoOnWith(
  newestFirst: readonly Progress[],
  seasons: Seasons,
): EpisodePlace | undefined {
  for (const record of newestFirst) {
    const place = placeOfEpisode(record, seasons)
    if (!place) continue
    if (!isWatchFinished(record)) return place
    const next = nextEpisodePlace({ seasons, ...place })
    // The story goes on where it was before the specials.
    if (next || !isSpecials(place.seasonKey)) return next
  }
  return undefined
}

/** Where a series opens: where it goes on, else in the season that was watched last, else at its beginning. */
export function placeToOpen(
  newestFirst: readonly (Progress & Pick<WatchHistory, 'seasonNumber'>)[],
  seasons: Seasons,
): EpisodePlace {
  const goesOn = episodeToGoOnWith(newestFirst, seasons)
  if (goesOn) return goesOn
  const [latest] = newestFirst
  const place = latest && placeOfEpisode(latest, seasons)
  if (place) return place
  // Its server may have given the episodes new ids.
  const keys = sortedSeasonKeys(seasons)
  const seasonKey = keys.find(key => latest && seasonNumberOf(key) === latest.seasonNumber) ?? keys[0] ?? '1'
  return { seasonKey, index: 0 }
}

function placeOfEpisode(record: Progress, seasons: Seasons): EpisodePlace | undefined {
  const id = record.episodeId.trim()
  for (const seasonKey of id ? Object.keys(seasons) : []) {
    const index = seasons[seasonKey]!.findIndex(episode => episode.id === id)
    if (index >= 0) return { seasonKey, index }
  }
  return undefined
}

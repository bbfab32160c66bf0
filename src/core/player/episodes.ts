import type { SeriesEpisode, StreamItem } from '../catalog'
import { isSpecials, sortedSeasonKeys } from '../titles/seasons'

/** A series' episodes by season, in episode order. */
export type Seasons = Readonly<Record<string, readonly SeriesEpisode[]>>

export interface EpisodePlace {
  readonly seasonKey: string
  /** Within its season. */
  readonly index: number
}

/** A series that is being watched, and its current episode. */
export interface EpisodeQueue extends EpisodePlace {
  readonly series: StreamItem
  readonly seasons: Seasons
  /** True if `seasons` contains only the episodes stored on this device. */
  readonly isPartial?: boolean
  readonly urlFor: (episode: SeriesEpisode) => string
  /** For M3U lists, where each episode is a separate item with its own history: returns that item. */
  readonly itemFor?: (episode: SeriesEpisode) => StreamItem
  /** The title shown in the player. */
  readonly titleFor: (episode: SeriesEpisode) => string
  /**
   * The episode's name in the history, and in the TV player's announcement of the next episode. With `itemFor`, the
   * history uses the item's own name instead.
   */
  readonly displayNameFor: (episode: SeriesEpisode) => string
}

export const seasonEpisodes = ({ seasons, seasonKey }: Pick<EpisodeQueue, 'seasons' | 'seasonKey'>) =>
  seasons[seasonKey] ?? []

/** Finds an episode in the server's current list. If its id has changed, its number in the season identifies it. */
export const episodeToday = (
  season: readonly SeriesEpisode[],
  { id, episodeNumber }: Pick<SeriesEpisode, 'id' | 'episodeNumber'>,
): SeriesEpisode | undefined =>
  season.find(episode => episode.id === id) ??
  season.find(episode => episodeNumber > 0 && episode.episodeNumber === episodeNumber)

/** 0 for any key that isn't a plain number, such as "Temporada 2". */
export const seasonNumberOf = (seasonKey: string): number =>
  /^\d+$/.test(seasonKey.trim()) ? Number(seasonKey) : 0

/** True if the series has no later episode. Never true for specials, or if only some episodes are known. */
export const isLastEpisode = (
  queue: Pick<EpisodeQueue, 'seasons' | 'seasonKey' | 'index' | 'isPartial'>,
): boolean => !queue.isPartial && !isSpecials(queue.seasonKey) && nextEpisodePlace(queue) === undefined

/**
 * The next episode of the season, or else the first of the next season that has any. The specials don't count as a next
 * season.
 */
export function nextEpisodePlace({
  seasons,
  seasonKey,
  index,
}: Pick<EpisodeQueue, 'seasons' | 'seasonKey' | 'index'>): EpisodePlace | undefined {
  if (index + 1 < seasonEpisodes({ seasons, seasonKey }).length) return { seasonKey, index: index + 1 }
  const keys = sortedSeasonKeys(seasons)
  const later = keys.slice(keys.indexOf(seasonKey) + 1)
  const next = later.find(key => !isSpecials(key) && seasons[key]!.length > 0)
  return next === undefined ? undefined : { seasonKey: next, index: 0 }
}

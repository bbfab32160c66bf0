import type { SeriesEpisode, StreamItem } from '../catalog'
import { isSpecials, sortedSeasonKeys } from '../titles/seasons'

/** The episodes of a series by season, in the order of its server. */
export type Seasons = Readonly<Record<string, readonly SeriesEpisode[]>>

export interface EpisodePlace {
  readonly seasonKey: string
  /** Among the episodes of its season. */
  readonly index: number
}

/** A series that is being watched, and where. */
export interface EpisodeQueue extends EpisodePlace {
  readonly series: StreamItem
  readonly seasons: Seasons
  /** Only what is kept on this device is known of it. */
  readonly isPartial?: boolean
  readonly urlFor: (episode: SeriesEpisode) => string
  /** In a playlist each episode is an item with a history of its own. */
  readonly itemFor?: (episode: SeriesEpisode) => StreamItem
  /** Above the picture. */
  readonly titleFor: (episode: SeriesEpisode) => string
  /** In the history. */
  readonly displayNameFor: (episode: SeriesEpisode) => string
}

export const seasonEpisodes = ({ seasons, seasonKey }: Pick<EpisodeQueue, 'seasons' | 'seasonKey'>) =>
  seasons[seasonKey] ?? []

/** An episode as its server tells it today. Its place in the season counts where it has got another id. */
export const episodeToday = (
  season: readonly SeriesEpisode[],
  { id, episodeNumber }: Pick<SeriesEpisode, 'id' | 'episodeNumber'>,
): SeriesEpisode | undefined =>
  season.find(episode => episode.id === id) ??
  season.find(episode => episodeNumber > 0 && episode.episodeNumber === episodeNumber)

/** 0 for a season without a number. */
export const seasonNumberOf = (seasonKey: string): number =>
  /^\d+$/.test(seasonKey.trim()) ? Number(seasonKey) : 0

/** Whether the story is over after this episode, as far as its server has it. */
export const isLastEpisode = (
  queue: Pick<EpisodeQueue, 'seasons' | 'seasonKey' | 'index' | 'isPartial'>,
): boolean => !queue.isPartial && !isSpecials(queue.seasonKey) && nextEpisodePlace(queue) === undefined

/** The next one of the season, else the first of the next season that has any. Nothing leads into the specials. */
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

import { type SeriesEpisode, type StreamItem, streamItemKey } from '../../../core/catalog'
import {
  type EpisodePlace,
  type EpisodeQueue,
  isLastEpisode,
  seasonEpisodes,
  seasonNumberOf,
} from '../../../core/player/episodes'
import type { PlaybackProgressContext } from '../../../core/player/playback'
import type { ScreenPlayer } from '../PlayerController'

/** The channels that the viewer can zap through, in the order shown by the screen that opened the player. */
export interface ChannelZapList {
  /** Channels loaded so far; more may follow. */
  readonly channels: readonly StreamItem[]
  loadMore?: () => Promise<void>
  /** Loads all remaining channels, for zapping backwards from the first. Undefined if all are loaded. */
  loadAll?: () => Promise<void>
  /** Name of the group or view that contains these channels. */
  label: string
  /**
   * The user's favourite groups, which only the TV player offers. Choosing a group closes the player; see
   * `PlayerResult`.
   */
  favoriteGroups?: readonly string[]
}

export interface PlayerInput {
  url: string
  title: string
  isLive: boolean
  channel?: StreamItem
  /** The film, or the episode if it is a separate item. */
  film?: StreamItem
  /** The preview's player, if it already plays the channel: its stream continues here. */
  playing?: ScreenPlayer
  zapList?: ChannelZapList
  episodeQueue?: EpisodeQueue
  /** Where a film or episode starts. */
  resumeSeconds?: number
  /**
   * If true, leaving the TV player returns to the page that opened it. By default, only a download does that; other
   * titles lead to the section for live TV, films or series.
   */
  returnsToOpener?: boolean
  /** The title whose progress is saved. If missing, no progress is saved. */
  progressContext?: PlaybackProgressContext
}

export interface PlayerResult {
  /**
   * Set if the viewer left the player by choosing a favourite group. The screen that opened the player should then show
   * that group.
   */
  chosenGroup?: string
}

/** Input for another episode of the same series, from its start; undefined if there is no such episode. */
export function inputForEpisode(
  {
    episodeQueue,
    progressContext,
    returnsToOpener,
  }: Pick<PlayerInput, 'episodeQueue' | 'progressContext' | 'returnsToOpener'>,
  place: EpisodePlace,
): PlayerInput | undefined {
  const queue = episodeQueue && { ...episodeQueue, ...place }
  const episode = queue && seasonEpisodes(queue)[place.index]
  if (!episode) return undefined
  const film = queue.itemFor?.(episode)
  return {
    url: queue.urlFor(episode),
    title: queue.titleFor(episode),
    isLive: false,
    ...(film && { film }),
    episodeQueue: queue,
    ...(returnsToOpener && { returnsToOpener }),
    ...(progressContext && { progressContext: { ...progressContext, ...identityOf(episode, queue) } }),
  }
}

/** The same input, but with the address and key of `item`, the current version of the film or episode. */
export const withItem = (input: PlayerInput, item: StreamItem): PlayerInput => ({
  ...input,
  url: item.url,
  film: item,
  ...(input.progressContext && {
    progressContext: { ...input.progressContext, streamId: streamItemKey(item) },
  }),
})

/** How an episode is identified in the history. */
function identityOf(episode: SeriesEpisode, queue: EpisodeQueue): Partial<PlaybackProgressContext> {
  const item = queue.itemFor?.(episode)
  if (item) return { streamId: streamItemKey(item), name: item.name, displayName: item.name, logo: item.logo }
  return {
    episodeId: episode.id,
    seasonNumber: seasonNumberOf(queue.seasonKey),
    episodeNumber: episode.episodeNumber,
    isLastEpisode: isLastEpisode(queue),
    displayName: queue.displayNameFor(episode),
  }
}

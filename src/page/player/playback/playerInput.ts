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

/** The channels that the viewer can zap through, in the order of the screen. */
export interface ChannelZapList {
  /** Channels loaded so far; more may follow. */
  readonly channels: readonly StreamItem[]
  /** Loads the next ones. */
  loadMore?: () => Promise<void>
  /** Loads all remaining channels, if any: for zapping backwards from the first. */
  loadAll?: () => Promise<void>
  /** The group or view from which they were chosen. */
  label: string
  /** Offered by the TV player: choosing one leaves the player for that group. */
  favoriteGroups?: readonly string[]
}

/** Input for opening a player screen. */
export interface PlayerInput {
  url: string
  title: string
  isLive: boolean
  channel?: StreamItem
  /** The preview's player, if it already plays the channel: its stream continues here. */
  playing?: ScreenPlayer
  zapList?: ChannelZapList
  episodeQueue?: EpisodeQueue
  /** Where a film or episode starts. */
  resumeSeconds?: number
  /** Leaving the TV player leads to the page that opened it, not to the section of what was playing. */
  returnsToOpener?: boolean
  /** Without it no progress is saved. */
  progressContext?: PlaybackProgressContext
}

/** The result of leaving the player. */
export interface PlayerResult {
  /** The group that the viewer chose when leaving the player. */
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
  return {
    url: queue.urlFor(episode),
    title: queue.titleFor(episode),
    isLive: false,
    episodeQueue: queue,
    ...(returnsToOpener && { returnsToOpener }),
    ...(progressContext && { progressContext: { ...progressContext, ...identityOf(episode, queue) } }),
  }
}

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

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

/** The channels among which the viewer zaps, as the screen showed them. */
export interface ChannelZapList {
  /** May grow: those that the screen has loaded so far. */
  readonly channels: readonly StreamItem[]
  /** Loads the next ones. */
  loadMore?: () => Promise<void>
  /** Loads all that are left, while there are any: for who goes backwards from the first. */
  loadAll?: () => Promise<void>
  /** The group or view they were chosen from. */
  label: string
  /** Offered by the TV player: who chooses one leaves it for that group. */
  favoriteGroups?: readonly string[]
}

/** What a player screen is opened with. */
export interface PlayerInput {
  url: string
  title: string
  isLive: boolean
  channel?: StreamItem
  /** Plays the channel already, in the small preview: its stream goes on here. */
  playing?: ScreenPlayer
  zapList?: ChannelZapList
  episodeQueue?: EpisodeQueue
  /** Where a film or episode begins. */
  resumeSeconds?: number
  /** Leaving the TV player leads to the page that opened it, not to the section of what was playing. */
  returnsToOpener?: boolean
  /** Without it no progress is saved. */
  progressContext?: PlaybackProgressContext
}

/** What it is left with. */
export interface PlayerResult {
  /** The group of channels for which the viewer has left the player. */
  chosenGroup?: string
}

/** The same series at another episode, from its start; undefined when there is no such episode. */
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

/** Under which an episode stands in the history. */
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

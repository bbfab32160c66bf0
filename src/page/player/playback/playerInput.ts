import type { StreamItem } from '../../../core/catalogue'
import type { EpisodeQueue, PlaybackProgressContext } from '../../../core/player/playback'

/** The channels among which the viewer zaps, as the screen showed them. */
export interface ChannelZapList {
  channels: readonly StreamItem[]
  /** The group or view they were chosen from. */
  label: string
}

/** What a player screen is opened with. */
export interface PlayerInput {
  url: string
  title: string
  isLive: boolean
  channel?: StreamItem
  zapList?: ChannelZapList
  episodeQueue?: EpisodeQueue
  /** Marked as watched once it plays. */
  watchedEpisodeId?: string
  /** Where a film or episode begins. */
  resumeSeconds?: number
  /** Without it no progress is saved. */
  progressContext?: PlaybackProgressContext
}

/** The same season from another episode on, from its start; undefined when there is no such episode. */
export function inputForEpisode(current: PlayerInput, index: number): PlayerInput | undefined {
  const { episodeQueue: queue, progressContext } = current
  const episode = queue?.episodes[index]
  if (!queue || !episode) return undefined
  const title = queue.titleFor(episode)
  const { seasonNumber } = queue
  return {
    url: queue.urlFor(episode),
    title,
    isLive: false,
    episodeQueue: { ...queue, currentIndex: index },
    watchedEpisodeId: episode.id,
    ...(progressContext && {
      progressContext: { ...progressContext, episodeId: episode.id, seasonNumber, displayName: title },
    }),
  }
}

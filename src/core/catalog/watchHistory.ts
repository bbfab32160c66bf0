import type { StreamType } from './streamItem'

/** How far a channel, film or episode was watched. One record for each provider, stream and episode. */
export interface WatchHistory {
  id: number
  /** 0 when none was recorded. */
  providerId: number
  /** The `streamItemKey` of the item; all episodes of a series share it. */
  streamId: string
  /** Empty for films and channels. */
  episodeId: string
  seasonNumber: number
  /** 0 when unknown. */
  episodeNumber: number
  type: StreamType
  name: string
  displayName: string | null
  logo: string | null
  /** Seconds; 0 when unknown. */
  lastPosition: number
  totalDuration: number
  isFinished: boolean
  /** Nothing of the series came after this episode. */
  isLastEpisode: boolean
  /** Whether it is for adults, as it was judged when it was watched: a record knows no group. Null in old ones. */
  isAdult: boolean | null
  /** Milliseconds since the epoch. */
  updatedAt: number
}

/** What a player or screen hands over to be remembered. */
export interface WatchProgressRecord {
  providerId: number
  streamId: string
  episodeId?: string
  seasonNumber?: number
  episodeNumber?: number
  type: StreamType
  name: string
  displayName?: string | null
  logo?: string | null
  /** Whole seconds. Below 1 keeps what is stored, so that opening an item never erases its progress. */
  position: number
  duration: number
  isFinished?: boolean
  isLastEpisode?: boolean
  /** Without it what is known stays. */
  isAdult?: boolean
}

export interface ResumeEntry {
  /** 0 to 1. */
  watchedFraction: number
  remainingSeconds: number
}

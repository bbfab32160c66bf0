import type { StreamType } from './streamItem'

/** How far a channel, film or episode was watched. There is one record per provider, stream and episode. */
export interface WatchHistory {
  id: number
  /** 0 when none was recorded. */
  providerId: number
  /** The item's `streamItemKey`. All episodes of an account's series share it; in M3U lists, each has its own. */
  streamId: string
  /** Empty for films and channels, and for episodes that are separate items of an M3U list. */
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
  /** True if the series had no later episode when this one was watched. False if that isn't known, and for specials. */
  isLastEpisode: boolean
  /**
   * The result of `isAdultItem` when the item was watched, because a record has no group to judge by. Null in old
   * records.
   */
  isAdult: boolean | null
  /** Milliseconds since the epoch. */
  updatedAt: number
}

/** Progress that a player or screen wants to store. */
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
  /** In seconds. If below 1, the stored position is kept, so that opening an item never erases its progress. */
  position: number
  duration: number
  isFinished?: boolean
  isLastEpisode?: boolean
  /** If missing, the stored value is kept. */
  isAdult?: boolean
}

export interface ResumeEntry {
  /** 0 to 1. */
  watchedFraction: number
  remainingSeconds: number
}

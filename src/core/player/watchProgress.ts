/** How far a film or episode was watched, as the user's account keeps it. */
export interface WatchProgress {
  streamId: string
  /** Empty for films. */
  episodeId: string
  seasonNumber: number
  positionSeconds: number
  durationSeconds: number
  name: string
  logo?: string
  type: 'movie' | 'series'
  isFinished: boolean
}

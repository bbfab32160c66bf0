/** The basic functions of a media engine; `PlaybackEngine` builds a player on them. */
export interface MediaPlayer {
  /**
   * Opens an address instead of the current one. Resolves when its tracks are known; fails if it can't be opened, or
   * with `LoadReplaced` if something newer is opened first.
   */
  load(address: string, options: LoadOptions): Promise<void>
  /** Cancels an opening that is still waiting for its server. */
  cancelLoad(): void
  /** Stops the current stream without any further events. */
  stop(): void
  set(property: string, value: string): Promise<unknown>
  play(): void
  pause(): void
  seek(positionMs: number): void
  setRate(rate: number): void
  /** 0 to 100. */
  setVolume(percent: number): void
  tracks(): Promise<MediaTrack[]>
  /** Whether the current address turned out to be a list of segments. */
  isSegmentList(): Promise<boolean>
  /** False for films that their server only sends from the beginning. */
  canJump(): Promise<boolean>
  selectTrack(kind: TrackKind, id: string | 'no'): Promise<unknown>
  dispose(): Promise<void>
  events?: MediaPlayerEvents
}

export interface LoadOptions {
  /** Identifies the stream's pictures for the page. */
  stream: string
  /** Shown by other programs, such as the desktop's volume control. */
  title: string
  isLive: boolean
  paused: boolean
  startMs?: number
}

export type TrackKind = 'audio' | 'subtitle'

export interface MediaTrack {
  kind: TrackKind
  id: string
  title: string
  language: string
  selected: boolean
  /** True for subtitles drawn by the engine; the page draws text. */
  isPicture: boolean
}

export interface MediaPlayerEvents {
  position(positionMs: number): void
  duration(durationMs: number): void
  playing(playing: boolean): void
  buffering(buffering: boolean): void
  /** The stream ended or broke off. */
  completed(): void
}

/** Not a failure: something newer was opened instead. */
export class LoadReplaced extends Error {
  override name = 'LoadReplaced'
}

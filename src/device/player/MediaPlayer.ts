/** What an engine can do by itself; `PlaybackEngine` makes a player of it. */
export interface MediaPlayer {
  /**
   * Opens an address in place of the one before. Resolves when its tracks are known, fails when it can't be opened
   * and with `LoadReplaced` when another took its place.
   */
  load(address: string, options: LoadOptions): Promise<void>
  /** Gives up an opening that still waits for its server. */
  cancelLoad(): void
  /** Ends what plays and tells nothing more of it. */
  stop(): void
  set(property: string, value: string): Promise<unknown>
  play(): void
  pause(): void
  seek(positionMs: number): void
  setRate(rate: number): void
  /** 0 to 100. */
  setVolume(percent: number): void
  tracks(): Promise<MediaTrack[]>
  /** Whether the present address turned out to be a list of parts. */
  isSegmentList(): Promise<boolean>
  /** Not in a film whose server only sends it from the beginning. */
  canJump(): Promise<boolean>
  selectTrack(kind: TrackKind, id: string | 'no'): Promise<unknown>
  dispose(): Promise<void>
  events?: MediaPlayerEvents
}

export interface LoadOptions {
  /** Whose pictures these are, as the page knows it. */
  stream: string
  /** What other programs may show of it, as the desktop's volume control does. */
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
  /** Drawn by the engine; text is drawn by the page. */
  isPicture: boolean
}

export interface MediaPlayerEvents {
  position(positionMs: number): void
  duration(durationMs: number): void
  playing(playing: boolean): void
  buffering(buffering: boolean): void
  /** The stream came to its end, or broke off. */
  completed(): void
}

/** Not a failure: something newer was opened instead. */
export class LoadReplaced extends Error {
  override name = 'LoadReplaced'
}

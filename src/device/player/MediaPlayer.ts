/** The basic functions of a media engine; `PlaybackEngine` builds a player on them. */
export interface MediaPlayer {
  /**
   * Opens an address, replacing the current stream. Resolves when its tracks are known. Fails if the address can't be
   * opened, or with `LoadReplaced` if the call is cancelled, for example by a newer one.
   */
  load(address: string, options: LoadOptions): Promise<void>
  /** Stops waiting for a pending `load`, which then fails with the given reason, by default `LoadReplaced`. */
  cancelLoad(reason?: Error): void
  /** Stops the current stream. No events follow, except that buffering ends. */
  stop(): void
  set(property: string, value: string): Promise<unknown>
  play(): void
  pause(): void
  seek(positionMs: number): void
  setRate(rate: number): void
  /** 0 to 100. */
  setVolume(percent: number): void
  tracks(): Promise<MediaTrack[]>
  /** True if the current address turned out to be a segment playlist. */
  isSegmentList(): Promise<boolean>
  /** True for a stream of nothing but AAC audio, as many radio stations send. Unless probed, its position stays at 0. */
  isBareAac(): Promise<boolean>
  /** False if the server only sends the film from the beginning. */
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
  /** True for subtitles that consist of pictures, which the engine draws; the page draws text subtitles. */
  isPicture: boolean
  /** True for subtitles that only translate signs and foreign dialogue. */
  isForced: boolean
}

export interface MediaPlayerEvents {
  position(positionMs: number): void
  duration(durationMs: number): void
  playing(playing: boolean): void
  buffering(buffering: boolean): void
  /** The stream ended or broke off. */
  completed(): void
  /**
   * The engine reconnects to a channel whose connection has ended after sending data. If several players are open, it
   * may be the channel of another one.
   */
  reconnecting(): void
}

/** Thrown by a `load` that was cancelled, usually because a newer stream was opened. */
export class LoadReplaced extends Error {
  override name = 'LoadReplaced'
}

import type { WatchProgressRecord } from '../../core/catalog'
import type {
  AudioTrackOption,
  PlaybackRecoveryReason,
  PlaybackSession,
  PlaybackStateSnapshot,
  SubtitleTrackOption,
} from '../../core/player/playback'

/** Plays streams and remembers what was watched. Screens use it through `PlayerController` of `page/player`. */
export interface PlayerApi {
  /** Warms the media engine up, so that the first picture comes sooner. Fails when there is no engine. */
  ensureEngineReady(): Promise<void>
  /**
   * A player of its own: full screen and preview can run side by side. It ends when it is disposed or its window
   * closes. Every change of its state is told to the listener.
   */
  createPlayerController(onState: (state: PlaybackStateSnapshot) => void): Promise<PlayerControllerApi>
  /** Sends what waits from earlier runs to the user's account. */
  startWatchProgressSync(): Promise<void>
  /** Queues progress for the user's account; sent when there is a connection. */
  enqueueWatchProgress(progress: WatchProgressRecord): Promise<void>
  /** Counts titles that were really watched, and now and then asks for a review. */
  recordMeaningfulPlay(titleKey: string, positionSeconds: number): Promise<void>
}

/** Opens, switches and reloads happen one after another; a newer one ends an older one that still waits. */
export interface PlayerControllerApi extends Disposable {
  /** Names the player in the address of its pictures, "/video?player=…". */
  id(): Promise<string>
  /** A stream that can't be opened ends in an error state, not in a failure. */
  open(session: PlaybackSession): Promise<void>
  /** Keeps rate, volume and mute. */
  switchLiveChannel(title: string, url: string): Promise<void>
  reload(reason?: PlaybackRecoveryReason): Promise<void>
  play(): Promise<void>
  pause(): Promise<void>
  /**
   * For a window that nobody sees: until it is seen again, whatever is opened waits, paused. What the viewer had paused
   * stays so.
   */
  hold(isHeld: boolean): Promise<void>
  /** Films and episodes only. */
  seek(positionMs: number): Promise<void>
  setRate(rate: number): Promise<void>
  /** 0 to 1. */
  setVolume(volume: number): Promise<void>
  setMuted(muted: boolean): Promise<void>
  audioTracks(): Promise<AudioTrackOption[]>
  subtitleTracks(): Promise<SubtitleTrackOption[]>
  selectAudioTrack(id: string): Promise<void>
  selectSubtitleTrack(id: string): Promise<void>
  subtitlesOff(): Promise<void>
  /** Resolves when the stream is closed and its server free for the next one. */
  dispose(): Promise<void>
}

import type { WatchProgressRecord } from '../../core/catalog'
import type {
  AudioTrackOption,
  PlaybackRecoveryReason,
  PlaybackSession,
  PlaybackStateSnapshot,
  SubtitleTrackOption,
} from '../../core/player/playback'

/** Plays streams and records what was watched. Screens use it through `PlayerController` in `page/player`. */
export interface PlayerApi {
  /** Starts the media engine in advance, so that the first picture appears sooner. Fails if there is no engine. */
  ensureEngineReady(): Promise<void>
  /**
   * Creates an independent player: full screen and preview can run side by side. It ends when it is disposed or its
   * window closes. The listener is called on every state change.
   */
  createPlayerController(onState: (state: PlaybackStateSnapshot) => void): Promise<PlayerControllerApi>
  /** Sends progress left over from earlier runs to the user's account. */
  startWatchProgressSync(): Promise<void>
  /** Queues progress for the user's account; sent when there is a connection. */
  enqueueWatchProgress(progress: WatchProgressRecord): Promise<void>
  /** Counts titles that were really watched, and occasionally asks for a review. */
  recordMeaningfulPlay(titleKey: string, positionSeconds: number): Promise<void>
}

/**
 * Opening, switching and reloading happen one after another; a newer call cancels an older one that is still waiting.
 */
export interface PlayerControllerApi extends Disposable {
  /** Identifies the player in the address of its pictures, "/video?player=…". */
  id(): Promise<string>
  /** If the stream can't be opened, this sets an error state instead of failing. */
  open(session: PlaybackSession): Promise<void>
  /** Keeps rate, volume and mute. */
  switchLiveChannel(title: string, url: string): Promise<void>
  reload(reason?: PlaybackRecoveryReason): Promise<void>
  play(): Promise<void>
  pause(): Promise<void>
  /**
   * For hidden windows: whatever is opened stays paused until the window is visible again. What the viewer had paused
   * stays paused.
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
  /** Resolves when the stream is closed and its server is free for the next one. */
  dispose(): Promise<void>
}

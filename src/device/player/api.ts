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
  /** Starts the media engine in advance, so that the first picture appears sooner. Fails if the engine can't start. */
  ensureEngineReady(): Promise<void>
  /**
   * Creates an independent player, so that a preview and a full-screen player can run side by side. The player ends
   * when it is disposed or its window closes. The listener is called on every state change.
   */
  createPlayerController(onState: (state: PlaybackStateSnapshot) => void): Promise<PlayerControllerApi>
  /** Starts sending queued progress to the user's account, including what earlier runs left. */
  startWatchProgressSync(): Promise<void>
  /** Queues progress for the user's account; sent when there is a connection. */
  enqueueWatchProgress(progress: WatchProgressRecord): Promise<void>
  /**
   * Counts a title once it has played past the two-minute mark. A player from an app store asks for a review after
   * three titles; on a computer, it never does.
   */
  recordMeaningfulPlay(titleKey: string, positionSeconds: number): Promise<void>
}

/**
 * Controls one player. Calls that open a stream (`open`, `switchLiveChannel`, `reload`) run one after another; a newer
 * one cancels those that haven't finished.
 */
export interface PlayerControllerApi extends Disposable {
  /** Identifies the player in the address of its pictures, "/video?player=…". */
  id(): Promise<string>
  /** If the stream can't be opened, this sets an error state instead of failing. */
  open(session: PlaybackSession): Promise<void>
  /** Opens another channel, keeping rate, volume and mute. */
  switchLiveChannel(title: string, url: string): Promise<void>
  reload(reason?: PlaybackRecoveryReason): Promise<void>
  play(): Promise<void>
  pause(): Promise<void>
  /**
   * `hold(true)` pauses playback, even for streams opened later: used while the window is hidden, unless streams may
   * continue there, for example as audio. `hold(false)` resumes playback, unless the viewer had paused.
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

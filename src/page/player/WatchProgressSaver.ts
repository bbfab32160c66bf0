import type { WatchProgressRecord } from '../../core/catalog'
import type { PlaybackProgressContext, PlaybackStateSnapshot } from '../../core/player/playback'
import { isWatchFinished } from '../../core/watching/resume'
import type { DeviceApi } from '../../device/api'
import type { Favorites } from '../data/Favorites'

/** A film or episode is saved as finished when no more than this is left. */
const finishedSeconds = 5

type EpisodeMarks = Pick<Favorites, 'isEpisodeWatched' | 'toggleEpisodeWatched'>

/** Saves how far a film or episode was watched, and marks an episode as watched once it is nearly over. */
export class WatchProgressSaver {
  readonly #context: PlaybackProgressContext
  readonly #state: () => PlaybackStateSnapshot
  readonly #save: (record: WatchProgressRecord) => Promise<void>
  readonly #marks: EpisodeMarks
  #lastSavedSecond = -1

  constructor(
    context: PlaybackProgressContext,
    state: () => PlaybackStateSnapshot,
    save: (record: WatchProgressRecord) => Promise<void>,
    marks: EpisodeMarks,
  ) {
    this.#context = context
    this.#state = state
    this.#save = save
    this.#marks = marks
  }

  /** Makes the next `saveWatchProgressTick` save the position even if it is the one that was saved last. */
  forgetLastSave() {
    this.#lastSavedSecond = -1
  }

  /** Saves the current position. Unless forced, does so only while playing, and at most once per second. */
  async saveWatchProgressTick(force = false) {
    const { type, playing, positionMs, durationMs } = this.#state()
    const position = Math.floor(positionMs / 1000)
    const duration = Math.floor(durationMs / 1000)
    if (type === 'live' || position <= 0) return
    if (!force && (!playing || position === this.#lastSavedSecond)) return
    this.#lastSavedSecond = position
    const isFinished = duration >= 1 && position >= duration - finishedSeconds
    this.#markEpisode(isWatchFinished({ isFinished, lastPosition: position, totalDuration: duration }))
    await this.#save({ ...this.#context, position, duration, isFinished })
  }

  #markEpisode(isWatched: boolean) {
    const { episodeId } = this.#context
    if (!isWatched || !episodeId.trim() || this.#marks.isEpisodeWatched(episodeId)) return
    void this.#marks.toggleEpisodeWatched(episodeId)
  }
}

/**
 * Returns a function that saves progress in the history and in the user's account. It also counts titles that have
 * played past 2:00: after three of them, the app asks for a review if it was installed from an app store.
 */
export function saveProgressEverywhere({ data, player }: Pick<DeviceApi, 'data' | 'player'>) {
  return async (record: WatchProgressRecord) => {
    const title = `${record.streamId}_${record.episodeId ?? ''}`
    // Sends all requests without waiting in between: a closing window has no time for responses.
    const saved = [data.saveWatchProgress(record), player.enqueueWatchProgress(record)]
    player.recordMeaningfulPlay(title, record.position).catch(() => {})
    await Promise.all(saved)
  }
}

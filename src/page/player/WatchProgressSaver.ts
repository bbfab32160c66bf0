import type { WatchProgressRecord } from '../../core/catalog'
import type { PlaybackProgressContext, PlaybackStateSnapshot } from '../../core/player/playback'
import { isWatchFinished } from '../../core/watching/resume'
import type { DeviceApi } from '../../device/api'
import type { Favorites } from '../data/Favorites'

/** A film counts as finished this close to its end. */
const finishedSeconds = 5

type EpisodeMarks = Pick<Favorites, 'isEpisodeWatched' | 'toggleEpisodeWatched'>

/** Remembers how far a film or episode was watched; its screen decides how often. */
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

  /** The next position is saved even if it is in the same second as the last one. */
  forgetLastSave() {
    this.#lastSavedSecond = -1
  }

  /** Unless forced, saves only while playing and once per second. */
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

/** Saves progress in the history and in the user's account, and counts the titles that were really watched. */
export function saveProgressEverywhere({ data, player }: Pick<DeviceApi, 'data' | 'player'>) {
  return async (record: WatchProgressRecord) => {
    const title = `${record.streamId}_${record.episodeId ?? ''}`
    // Sends all requests without waiting in between: a closing window has no time for responses.
    const saved = [data.saveWatchProgress(record), player.enqueueWatchProgress(record)]
    player.recordMeaningfulPlay(title, record.position).catch(() => {})
    await Promise.all(saved)
  }
}

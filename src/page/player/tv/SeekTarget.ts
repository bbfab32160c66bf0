import { makeAutoObservable, runInAction } from 'mobx'
import { type Clock, SingleTimer } from '../../../core/clock'
import { log } from '../../../core/log'
import type { ScreenPlayback } from '../playback/ScreenPlayback'

const commitMs = 600

/** Steps get longer while an arrow is held. */
const stepSeconds = (count: number) => (count < 5 ? 10 : count < 15 ? 30 : count < 30 ? 60 : 300)

/**
 * The position that the viewer is seeking to. It is shown immediately, but the player only jumps once: 0.6 s after the
 * last step, or as soon as the viewer presses OK.
 */
export class SeekTarget {
  targetMs?: number = undefined
  #steps = 0
  readonly #timer: SingleTimer
  readonly #playback: ScreenPlayback

  constructor(playback: ScreenPlayback, clock: Clock) {
    this.#playback = playback
    this.#timer = new SingleTimer(clock)
    makeAutoObservable(this)
  }

  /** True if the title has a duration, or may get one because it hasn't started yet. */
  get isPossible(): boolean {
    const { isLive, isReady, snapshot } = this.#playback
    return !isLive && (snapshot.durationMs > 0 || !isReady)
  }

  seekBy(seconds: number) {
    this.seekTo((this.targetMs ?? this.#playback.snapshot.positionMs) + seconds * 1000)
  }

  seekTo(positionMs: number) {
    const { durationMs } = this.#playback.snapshot
    if (this.#playback.isLive || durationMs <= 0) return
    this.targetMs = Math.round(Math.min(Math.max(positionMs, 0), durationMs))
    this.#timer.start(commitMs, () => void this.commit())
  }

  /** Moves the target by one step. Called for each press and repeat of an arrow key. */
  scrub(forward: boolean, isHeld: boolean) {
    this.#steps = isHeld ? this.#steps + 1 : 1
    this.seekBy(stepSeconds(this.#steps) * (forward ? 1 : -1))
  }

  endScrub() {
    this.#steps = 0
  }

  async commit() {
    this.#timer.stop()
    const { targetMs } = this
    if (targetMs === undefined) return
    await this.#playback.seek(targetMs).catch(error => log.warn('[TvPlayerScreen] seek:', error))
    // Cleared only after the jump: otherwise the bar would briefly show the old position.
    if (!this.#timer.isRunning) runInAction(() => (this.targetMs = undefined))
  }

  drop() {
    this.#timer.stop()
    this.targetMs = undefined
  }
}

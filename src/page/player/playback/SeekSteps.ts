import { makeAutoObservable } from 'mobx'
import { type Clock, SingleTimer } from '../../../core/clock'
import type { ScreenPlayback } from './ScreenPlayback'

const stepSeconds = 10
const commitMs = 800

/**
 * Combines taps into a single jump of 10 s per tap, which starts 0.8 s after the last one. A tap in the other direction
 * discards the previous ones.
 */
export class SeekSteps {
  /** Length of the pending jump; negative backwards, 0 if none is pending. */
  pendingSeconds = 0
  #anchorMs = 0
  readonly #timer: SingleTimer
  readonly #playback: ScreenPlayback

  constructor(playback: ScreenPlayback, clock: Clock) {
    this.#playback = playback
    this.#timer = new SingleTimer(clock)
    makeAutoObservable(this)
  }

  addSeekStep(forward: boolean) {
    if (this.#playback.isLive) return
    const step = forward ? stepSeconds : -stepSeconds
    if (this.pendingSeconds * step <= 0) {
      // Uses `reached` only while the film is loading: after a jump to the start, it may contain an older position.
      const { isReady, snapshot, reached } = this.#playback
      this.#anchorMs = (isReady ? snapshot : reached).positionMs
      this.pendingSeconds = 0
    }
    this.pendingSeconds += step
    this.#timer.start(commitMs, () => this.commitSeekSteps())
  }

  drop() {
    this.#timer.stop()
    this.pendingSeconds = 0
  }

  private commitSeekSteps() {
    const { durationMs } = this.#playback.snapshot
    const target = Math.max(0, this.#anchorMs + this.pendingSeconds * 1000)
    this.pendingSeconds = 0
    void this.#playback.seek(durationMs > 0 ? Math.min(target, durationMs) : target)
  }
}

import { makeAutoObservable } from 'mobx'
import { type Clock, SingleTimer } from '../../../core/clock'

const autoHideMs = 6000

/** Whether the controls lie over the picture. They hide by themselves unless something keeps them. */
export class ControlsVisibility {
  isVisible = true
  readonly #timer: SingleTimer
  readonly #isKept: () => boolean
  readonly #onAppear: () => void

  constructor(clock: Clock, options: { isKept: () => boolean; onAppear: () => void }) {
    this.#timer = new SingleTimer(clock)
    this.#isKept = options.isKept
    this.#onAppear = options.onAppear
    makeAutoObservable(this)
  }

  showControls() {
    if (!this.isVisible) {
      this.isVisible = true
      this.#onAppear()
    }
    this.hideLater()
  }

  hideControls() {
    this.#timer.stop()
    this.isVisible = false
  }

  restartAutoHide() {
    this.#timer.stop()
    if (this.isVisible && !this.#isKept()) this.hideLater()
  }

  cancelAutoHide() {
    this.#timer.stop()
  }

  private hideLater() {
    this.#timer.start(autoHideMs, () => {
      if (!this.#isKept()) this.hideControls()
    })
  }
}

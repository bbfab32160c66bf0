import { makeAutoObservable } from 'mobx'
import { type Clock, SingleTimer } from '../../../core/clock'

export interface ControlsOptions {
  autoHideMs: () => number
  isKept: () => boolean
  onAppear?: () => void
}

/** Shows and hides the controls over the picture. They hide after `autoHideMs`, unless `isKept` returns true. */
export class ControlsVisibility {
  isVisible = true
  readonly #timer: SingleTimer
  readonly #options: ControlsOptions

  constructor(clock: Clock, options: ControlsOptions) {
    this.#timer = new SingleTimer(clock)
    this.#options = options
    makeAutoObservable(this)
  }

  showControls() {
    if (!this.isVisible) {
      this.isVisible = true
      this.#options.onAppear?.()
    }
    this.hideLater()
  }

  hideControls() {
    this.#timer.stop()
    this.isVisible = false
  }

  restartAutoHide() {
    this.#timer.stop()
    if (this.isVisible && !this.#options.isKept()) this.hideLater()
  }

  cancelAutoHide() {
    this.#timer.stop()
  }

  private hideLater() {
    this.#timer.start(this.#options.autoHideMs(), () => {
      if (!this.#options.isKept()) this.hideControls()
    })
  }
}

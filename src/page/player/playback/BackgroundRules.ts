import type { ScreenPlayback } from './ScreenPlayback'

interface Options {
  playback: ScreenPlayback
  mayShowInPicture: () => boolean
  mayPlayOn: () => boolean
}

/** What becomes of a stream while the player's window can't be seen. */
export class BackgroundRules {
  readonly #options: Options
  #isHidden = false
  /** To go on when the viewer comes back. */
  #wasPaused = false

  constructor(options: Options) {
    this.#options = options
  }

  async onHidden() {
    const { playback, mayShowInPicture, mayPlayOn } = this.#options
    this.#isHidden = true
    if (!playback.isReady || !playback.snapshot.playing) return
    const { output } = playback.player ?? {}
    if (mayShowInPicture() && (await output?.enterPictureInPicture())) {
      if (!this.#isHidden) output?.leavePictureInPicture()
      return
    }
    if (mayPlayOn() || !this.#isHidden || !playback.snapshot.playing) return
    this.#wasPaused = true
    await playback.player?.pause()
  }

  /** Something else wants it paused, also when the viewer comes back. */
  stayPaused() {
    this.#wasPaused = false
  }

  async onShown() {
    const { player } = this.#options.playback
    this.#isHidden = false
    player?.output.leavePictureInPicture()
    if (!this.#wasPaused) return
    this.#wasPaused = false
    await player?.play()
  }
}

import type { MadePicture, PictureOrder, PictureSource } from './pictureMaker'
import { startProcess } from './process'

/**
 * Scales pictures in a separate process, because they come from anywhere, and a crafted one may crash its decoder. The
 * process starts with the first picture, and restarts with the next one after a crash.
 */
export class PictureProcess implements PictureSource {
  #running?: ReturnType<typeof startProcess<PictureSource>>

  make(order: PictureOrder): Promise<MadePicture> {
    if (!this.#running) {
      const started = startProcess<PictureSource>('artwork', {
        onExit: () => {
          if (this.#running === started) this.#running = undefined
        },
      })
      this.#running = started
    }
    return this.#running.service.make(order)
  }

  async cancel(id: number) {
    await this.#running?.service.cancel(id).catch(() => {})
  }

  async stop() {
    await this.#running?.stop()
  }
}

import { connect } from 'node:net'
import { join } from 'node:path'
import { SingleTimer, systemClock } from '../../core/clock'
import type { MpvCore, PropertyValue } from './libmpv'

const firstWaitMs = 1000
const longestWaitMs = 30_000

/**
 * Restores the sound when the sound server is back. The engine doesn't reconnect on its own: it continues silently, or
 * takes over the speakers, so that no other program can use them.
 */
export class SoundOutput {
  readonly #core: MpvCore
  readonly #nextTry = new SingleTimer(systemClock)

  constructor(core: MpvCore) {
    this.#core = core
    core.observe('current-ao', 'text')
  }

  notice(property: string, value: PropertyValue) {
    if (property !== 'current-ao' || !value) return
    if (value === 'pulse') this.#nextTry.stop()
    else if (!this.#nextTry.isRunning) this.#tryIn(firstWaitMs)
  }

  dispose() {
    this.#nextTry.stop()
  }

  #tryIn(waitMs: number) {
    this.#nextTry.start(waitMs, async () => {
      this.#tryIn(Math.min(waitMs * 2, longestWaitMs))
      if (!(await isSoundServerThere()) || !this.#nextTry.isRunning) return
      // Reloading the sound output drops some video frames. So if it keeps failing although the server is there, the
      // delay doubles without a limit.
      this.#tryIn(waitMs * 2)
      this.#core.command('ao-reload').catch(() => {})
    })
  }
}

/**
 * Checks whether the local sound server accepts connections. For one on another machine, only the engine itself can
 * check, so this returns true.
 */
function isSoundServerThere(): Promise<boolean> {
  const { PULSE_SERVER: address, XDG_RUNTIME_DIR: folder = `/run/user/${process.getuid?.()}` } = process.env
  const path = address ? /unix:(\S+)/.exec(address)?.[1] : join(folder, 'pulse/native')
  if (!path) return Promise.resolve(true)
  return new Promise(resolve => {
    const socket = connect(path, () => resolve(true)).on('error', () => resolve(false))
    socket.on('connect', () => socket.destroy())
  })
}

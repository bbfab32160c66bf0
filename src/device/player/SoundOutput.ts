import { connect } from 'node:net'
import { userInfo } from 'node:os'
import { join } from 'node:path'
import { SingleTimer, systemClock } from '../../core/clock'
import type { MpvCore, PropertyValue } from './libmpv'

const firstWaitMs = 1000
const longestWaitMs = 30_000

/** Brings the sound back when its server has come back. The engine plays on in silence then, and never asks again. */
export class SoundOutput {
  readonly #core: MpvCore
  readonly #nextTry = new SingleTimer(systemClock)

  constructor(core: MpvCore) {
    this.#core = core
    core.observe('current-ao', 'text')
  }

  notice(property: string, value: PropertyValue) {
    if (property !== 'current-ao' || !value) return
    if (value !== 'null') this.#nextTry.stop()
    else if (!this.#nextTry.isRunning) this.#tryIn(firstWaitMs)
  }

  dispose() {
    this.#nextTry.stop()
  }

  #tryIn(waitMs: number) {
    this.#nextTry.start(waitMs, async () => {
      this.#tryIn(Math.min(waitMs * 2, longestWaitMs))
      // A try in vain costs some pictures.
      if (await isSoundServerThere()) this.#core.command('ao-reload').catch(() => {})
    })
  }
}

/** Only the engine itself can ask one on another machine. */
function isSoundServerThere(): Promise<boolean> {
  const { PULSE_SERVER: address, XDG_RUNTIME_DIR: folder = `/run/user/${userInfo().uid}` } = process.env
  const path = address ? /unix:(\S+)/.exec(address)?.[1] : join(folder, 'pulse/native')
  if (!path) return Promise.resolve(true)
  return new Promise(resolve => {
    const socket = connect(path, () => resolve(true)).on('error', () => resolve(false))
    socket.on('connect', () => socket.destroy())
  })
}

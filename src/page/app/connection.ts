import { newWebSocketRpcSession } from 'capnweb'
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { DeviceApi } from '../../device/api'

/** Close code that the device sends when another window has taken over. */
const takenOver = 4001

type Phase = 'connecting' | 'connected' | 'lost' | 'takenOver'

/**
 * The page's connection to the device. When it is lost, the device releases the window's objects, so the page reloads
 * as soon as the device answers again. Saved data isn't affected.
 */
export class DeviceConnection {
  phase: Phase = 'connecting'
  device!: DeviceApi

  constructor(private readonly startAfresh = () => location.reload()) {
    makeAutoObservable(this, { device: observableRef }, { autoBind: true })
    this.#connect()
  }

  /** Takes the device back from the window that took over. */
  takeBack() {
    this.startAfresh()
  }

  #connect() {
    const socket = new WebSocket(`ws://${location.host}/device`)
    socket.addEventListener('open', () => this.#enter('connected'))
    socket.addEventListener('close', event => this.#closed(event.code))
    this.device = newWebSocketRpcSession(socket) as unknown as DeviceApi
  }

  #closed(code: number) {
    if (code === takenOver) return this.#enter('takenOver')
    this.#enter('lost')
    this.#waitForDevice()
  }

  #waitForDevice() {
    const retry = () => setTimeout(() => this.#waitForDevice(), 500)
    fetch('/', { cache: 'no-store' }).then(answer => (answer.ok ? this.startAfresh() : retry()), retry)
  }

  #enter(phase: Phase) {
    runInAction(() => {
      this.phase = phase
    })
  }
}

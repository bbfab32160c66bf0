import { newWebSocketRpcSession } from 'capnweb'
import { makeAutoObservable, observableRef } from 'mobx'
import type { DeviceApi } from '../../device/api'

/** The close code with which the device tells a window that another one took its place. */
const takenOver = 4001

type Phase = 'connecting' | 'connected' | 'lost' | 'takenOver'

/**
 * The page's line to the device. Everything that a window holds there ends with the line, so a window that
 * finds the device again starts afresh: what was saved is there, and no half-dead object stays behind.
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
    this.phase = phase
  }
}

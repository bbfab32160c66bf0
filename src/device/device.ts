import { RpcTarget } from 'capnweb'
import type { DeviceApi } from './api'
import type { DeviceOptions } from './options'
import type { ServerRoutes } from './server'

/** Everything that runs behind the window, started once and shared by the windows that come and go. */
export class Device {
  readonly options: DeviceOptions

  private constructor(options: DeviceOptions) {
    this.options = options
  }

  static async start(options: DeviceOptions): Promise<Device> {
    return new Device(options)
  }

  get routes(): ServerRoutes {
    return { requests: {}, upgrades: {} }
  }

  /** What one window holds; it is disposed when the window closes. */
  newSession() {
    return new DeviceSession(this)
  }

  async stop() {}
}

class DeviceSession extends RpcTarget implements DeviceApi {
  readonly #device: Device

  constructor(device: Device) {
    super()
    this.#device = device
  }

  get platform(): DeviceApi['platform'] {
    throw new Error(`not there yet on ${this.#device.options.kind}`)
  }
}

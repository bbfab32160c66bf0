import { newWebSocketRpcSession } from 'capnweb'
import { WebSocket as NodeWebSocket } from 'ws'
import type { CloudApi } from '../../cloud/api'
import { startThread } from '../platform/remote'
import type { CloudThreadData } from './cloudThread'

// capnweb compares a connection's state with `WebSocket.CONNECTING`, but Node 20 has no global `WebSocket`.
globalThis.WebSocket ??= NodeWebSocket as unknown as typeof WebSocket

/** A connection to the cloud service. Once it has ended, all requests over it fail. */
export interface CloudLine {
  api: CloudApi
  close(): unknown
}

export type OpenCloudLine = (onEnd: () => void) => CloudLine

/** The device's own cloud: a thread whose database is next to the device's data. */
export function ownCloud(data: CloudThreadData): OpenCloudLine {
  return onEnd => {
    const thread = startThread<CloudApi>('cloud', { data, onExit: onEnd })
    return { api: thread.service, close: () => thread.stop() }
  }
}

const heartbeatMs = 15_000

/** A cloud shared by several devices. */
export function sharedCloud(address: string): OpenCloudLine {
  const url = new URL('device', `${address.replace(/^http/, 'ws').replace(/\/+$/, '')}/`)
  return onEnd => {
    const socket = new NodeWebSocket(url, { handshakeTimeout: 10_000 })
    const api = newWebSocketRpcSession(socket as unknown as WebSocket) as unknown as CloudApi
    // After the machine has slept, a lost connection can still look open. Close it if it doesn't answer a ping.
    let answered = true
    socket.on('pong', () => {
      answered = true
    })
    const heartbeat = setInterval(() => {
      if (!answered) socket.terminate()
      answered = false
      if (socket.readyState === NodeWebSocket.OPEN) socket.ping()
    }, heartbeatMs)
    socket.once('close', () => {
      clearInterval(heartbeat)
      onEnd()
    })
    return { api, close: () => socket.terminate() }
  }
}

import type { Server } from 'node:http'
import { newWebSocketRpcSession } from 'capnweb'
import { WebSocket as NodeWebSocket, WebSocketServer } from 'ws'
import type { CloudService } from './CloudService'
import { clientAddress } from './clientAddress'
import { Door } from './Door'

// capnweb needs a global WebSocket, which Node 20 doesn't have.
globalThis.WebSocket ??= NodeWebSocket as unknown as typeof WebSocket

const heartbeatMs = 30_000

/** Lets devices connect to the service through this server. */
export function acceptDevices(server: Server, service: CloudService, proxy?: string) {
  const sockets = new WebSocketServer({
    server,
    path: '/device',
    maxPayload: 1024 * 1024,
    // Refuses web pages: browsers always send an origin, players don't.
    verifyClient: ({ origin }: { origin?: string }) => origin === undefined,
  })
  const silent = new WeakSet<NodeWebSocket>()
  sockets.on('connection', (socket, request) => {
    socket.on('pong', () => silent.delete(socket))
    socket.on('error', () => socket.terminate())
    const door = new Door(service, clientAddress(request, proxy))
    newWebSocketRpcSession(socket as unknown as WebSocket, door)
  })
  // Closes connections that stopped answering: a device that is switched off doesn't close its own.
  const heartbeat = setInterval(() => {
    for (const socket of sockets.clients) {
      if (silent.has(socket)) socket.terminate()
      silent.add(socket)
      socket.ping()
    }
  }, heartbeatMs)
  sockets.on('close', () => clearInterval(heartbeat))
  return {
    close() {
      for (const socket of sockets.clients) socket.terminate()
      sockets.close()
    },
  }
}

import { serveProcess } from '../platform/process'
import { PlayerProcess, type SurfaceRequest } from './PlayerProcess'

const players = new PlayerProcess()
serveProcess(players)

// The page opens a WebSocket for each player's pictures. The device process passes the socket on to this one.
process.on('message', (message: Partial<SurfaceRequest> | undefined, socket) => {
  if (message?.surface && socket) players.connectSurface(message as SurfaceRequest, socket)
})

import { serveProcess } from '../platform/process'
import { PlayerProcess, type SurfaceRequest } from './PlayerProcess'

const players = new PlayerProcess()
serveProcess(players)

// The page connects its surfaces to the device process, which passes their sockets on to this one.
process.on('message', (message: Partial<SurfaceRequest> | undefined, socket) => {
  if (message?.surface && socket) players.connectSurface(message as SurfaceRequest, socket)
})

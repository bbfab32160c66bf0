import { serveProcess } from '../platform/process'
import { PlayerProcess, type SurfaceRequest } from './PlayerProcess'

const players = new PlayerProcess()
serveProcess(players)

// A surface's connection is opened at the device's port and comes here with its socket.
process.on('message', (message: Partial<SurfaceRequest> | undefined, socket) => {
  if (message?.surface && socket) players.connectSurface(message as SurfaceRequest, socket)
})

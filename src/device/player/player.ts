import { serveProcess } from '../platform/process'
import { PlayerProcess, type SurfaceRequest } from './PlayerProcess'

const players = new PlayerProcess()
serveProcess(players)

// A surface connects to the device's port, which passes its socket on to this process.
process.on('message', (message: Partial<SurfaceRequest> | undefined, socket) => {
  if (message?.surface && socket) players.connectSurface(message as SurfaceRequest, socket)
})

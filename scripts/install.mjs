// Stands before the tools in package.json, which are packages themselves.
import { installPackages, takeTurn } from './setup.mjs'

const endTurn = await takeTurn()
await installPackages()
endTurn()

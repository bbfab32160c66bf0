// Runs before the tools in package.json, which are packages themselves. With "tests" it also installs what tests need.
import { installPackages, installSystemPackages, takeTurn, testPackages } from './setup.mjs'

const endTurn = await takeTurn()
if (process.argv[2] === 'tests') await installSystemPackages(testPackages)
await installPackages()
endTurn()

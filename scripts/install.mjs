// Installs the npm packages. Scripts in package.json that call tools such as tsc or biome run this first, because these
// tools are packages, too. With the argument "tests", also installs the system packages that tests need.
import { installPackages, installSystemPackages, takeTurn, testPackages } from './setup.mjs'

const endTurn = await takeTurn()
if (process.argv[2] === 'tests') await installSystemPackages(testPackages)
await installPackages()
endTurn()

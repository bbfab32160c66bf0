// Installs the npm packages. The scripts in package.json run this first, because they use tools that are packages
// themselves. With the argument "tests", also installs the system packages that tests need.
import { installPackages, installSystemPackages, takeTurn, testPackages } from './setup.mjs'

const endTurn = await takeTurn()
if (process.argv[2] === 'tests') await installSystemPackages(testPackages)
await installPackages()
endTurn()

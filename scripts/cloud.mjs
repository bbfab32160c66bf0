// npm run cloud: accounts and documents for several players.
import { installPackages, takeTurn } from './setup.mjs'

const endTurn = await takeTurn()
installPackages()
const { buildIfNeeded } = await import('./build.mjs')
await buildIfNeeded(['cloud'])
endTurn()
const { run } = await import('../dist/cloud/main.js')
try {
  await run(process.argv.slice(2))
} catch (error) {
  console.error(error.message)
  process.exit(1)
}

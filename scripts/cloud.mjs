// npm run cloud: accounts and documents for several players.
import { installPackages, refuseLostOptions, takeTurn } from './setup.mjs'

refuseLostOptions('npm run cloud', ['host', 'port', 'data', 'public'])
const endTurn = await takeTurn()
await installPackages()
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

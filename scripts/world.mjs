// Starts the mock services in test/world, whose addresses can then be entered in the player.
import { installPackages, installSystemPackages, root, takeTurn } from './setup.mjs'

const [port = '0'] = process.argv.slice(2)
if (!/^\d+$/.test(port) || Number(port) > 65_535) {
  console.log(
    'npm run world -- [PORT]   starts a provider to try the player with, on any free port by default',
  )
  process.exit(port === '--help' ? 0 : 1)
}
const endTurn = await takeTurn()
await installSystemPackages(['ffmpeg'])
await installPackages()
endTurn()
const { runnerImport } = await import('vite')
const { module } = await runnerImport('./test/world/index.ts', { root, configFile: false })
const world = await module.startWorld({ port: Number(port) }).catch(error => {
  console.error(error.message)
  process.exit(1)
})

for (const [title, { account, playlistUrl }] of [
  ['An ordinary evening', world],
  ['A very large catalog', world.large],
  ['Flaws of real providers', world.messy],
  ['One connection, odd streams', world.rude],
  ['An older panel', world.older],
  ['An expired account', world.expired],
]) {
  console.log(`${title}
  M3U list  ${playlistUrl}
  Account   ${account.server}   user ${account.user}   password ${account.password}`)
}
console.log(`Addresses that change with each request
  M3U list  ${world.fleetingUrl}`)
const settings = Object.entries(world.environment).map(([name, value]) => `${name}=${value}`)
console.log(`Press Ctrl+C to stop. To start a player for this provider, copy this line into another terminal:
${settings.join(' ')} npm start`)

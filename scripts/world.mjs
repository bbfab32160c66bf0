// Starts the stand-ins of test/world, so that their addresses can be typed into the player.
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))
const { module } = await runnerImport('./test/world/index.ts', { root, configFile: false })
const world = await module.startWorld({ port: Number(process.argv[2] ?? 0) })

for (const [title, { account, playlistUrl }] of [
  ['An ordinary evening', world],
  ['A very large catalog', world.large],
  ['The flaws of real providers', world.messy],
  ['One connection, odd streams', world.rude],
  ['An older panel', world.older],
  ['An account that has ended', world.expired],
]) {
  console.log(`${title}
  M3U list  ${playlistUrl}
  Account   ${account.server}   user ${account.user}   password ${account.password}`)
}
console.log('Settings for npm start')
for (const [name, value] of Object.entries(world.environment)) console.log(`  ${name}=${value} \\`)
console.log('Ctrl-C ends it.')

// Starts the stand-ins of test/world, so that their addresses can be typed into the player.
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))
const { module } = await runnerImport('./test/world/index.ts', { root, configFile: false })
const world = await module.startWorld({ port: Number(process.argv[2] ?? 0) })

console.log(`M3U list  ${world.playlistUrl}
Account   ${world.account.server}  user ${world.account.user}  password ${world.account.password}
Ctrl-C ends it.`)

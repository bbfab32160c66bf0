// npm start: installs what is missing, builds what is out of date, runs the player.
import { installPackages, installSystemPackages } from './setup.mjs'

const args = process.argv.slice(2)
if (!args.includes('--help')) {
  const window = args.includes('--no-window') ? [] : ['chromium']
  installSystemPackages(['libmpv2', 'libturbojpeg0', ...window])
}
installPackages()
const { buildIfNeeded } = await import('./build.mjs')
await buildIfNeeded(['device', 'page'])
const { run } = await import('../dist/device/main.js')
try {
  await run(args)
} catch (error) {
  console.error(error.message)
  process.exit(1)
}

// npm test: sets the machine up, then types, lint, unit tests and the whole program in a real browser.
import { spawnSync } from 'node:child_process'
import { installPackages, installSystemPackages, root, takeTemporaryFolder } from './setup.mjs'

installSystemPackages(['libmpv2', 'libturbojpeg0', 'chromium', 'ffmpeg'])
installPackages()

const bin = name => `${root}/node_modules/.bin/${name}`
const steps = [
  [bin('tsc'), '--noEmit'],
  [bin('biome'), 'check', '--diagnostic-level=warn'],
  [process.execPath, 'scripts/build.mjs'],
  [bin('vitest'), 'run', ...process.argv.slice(2)],
]
takeTemporaryFolder()
for (const [command, ...args] of steps) {
  const { status } = spawnSync(command, args, { cwd: root, stdio: 'inherit' })
  if (status !== 0) process.exit(status ?? 1)
}

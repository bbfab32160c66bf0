// npm test: sets the machine up, then types, lint, unit tests and the whole program in a real browser.
import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { installPackages, installSystemPackages, root } from './setup.mjs'

installSystemPackages(['libmpv2', 'libturbojpeg0', 'chromium', 'ffmpeg'])
installPackages()

const bin = name => `${root}/node_modules/.bin/${name}`
const steps = [
  [bin('tsc'), '--noEmit'],
  [bin('biome'), 'check', '--diagnostic-level=warn'],
  [process.execPath, 'scripts/build.mjs'],
  [bin('vitest'), 'run', ...process.argv.slice(2)],
]
// Whatever a test that fails leaves behind goes with this folder.
const temporary = mkdtempSync(join(tmpdir(), 'telvane-tests-'))
process.once('exit', () => rmSync(temporary, { recursive: true, force: true, maxRetries: 5 }))
const options = { cwd: root, stdio: 'inherit', env: { ...process.env, TMPDIR: temporary } }
for (const [command, ...args] of steps) {
  const { status } = spawnSync(command, args, options)
  if (status !== 0) process.exit(status ?? 1)
}

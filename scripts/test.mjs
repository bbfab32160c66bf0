// npm test: sets up the machine, then checks types and lint, and runs the unit tests and the whole player in a real
// browser.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  firestoreEmulator,
  hasSoundServer,
  installPackages,
  installSystemPackages,
  root,
  takeTemporaryFolder,
  testPackages,
} from './setup.mjs'

await installSystemPackages(testPackages)
await installPackages()
if (!firestoreEmulator) {
  console.log('Skipping the Firebase tests: google-cloud-cli-firestore-emulator is not installed.')
}
if (!hasSoundServer) console.log('Skipping the audio tests: pulseaudio is not installed.')

const bin = name => `${root}/node_modules/.bin/${name}`
const steps = [
  [bin('tsc'), '--noEmit'],
  [bin('biome'), 'check', '--diagnostic-level=warn'],
  [process.execPath, 'scripts/build.mjs'],
  [bin('vitest'), 'run', ...process.argv.slice(2)],
]
takeTemporaryFolder()
let running
// If the tests are cancelled, this process waits for them to end, so that it can delete the temporary folder. Ctrl+C
// reaches the tests directly.
process.on('SIGINT', () => {})
process.on('SIGTERM', () => running.kill())
for (const [command, ...args] of steps) {
  running = spawn(command, args, { cwd: root, stdio: 'inherit' })
  const [status] = await once(running, 'exit')
  if (status !== 0) process.exit(status ?? 1)
}

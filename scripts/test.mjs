import { spawnSync } from 'node:child_process'

for (const args of [
  ['run', 'check'],
  ['run', 'build'],
  ['exec', 'vitest', 'run'],
]) {
  const r = spawnSync('npm', args, { stdio: 'inherit' })
  if (r.status) process.exit(r.status)
}

import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { rolldown } from 'rolldown'

/** Runs TypeScript in a separate process and waits for its first output, for example to test what survives a kill. */
export async function startProcess(source: string, ...args: string[]): Promise<ChildProcess> {
  const root = fileURLToPath(new URL('../../..', import.meta.url))
  mkdirSync(join(root, 'dist'), { recursive: true })
  const folder = mkdtempSync(join(root, 'dist/process-'))
  const input = join(folder, 'script.ts')
  writeFileSync(input, source)
  const bundle = await rolldown({ input, platform: 'node', external: /^[^./]/, cwd: root })
  await bundle.write({ file: join(folder, 'script.mjs'), format: 'esm' })
  const child = spawn(process.execPath, [join(folder, 'script.mjs'), ...args], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  child.once('exit', () => rmSync(folder, { recursive: true, force: true }))
  await Promise.race([once(child.stdout!, 'data'), once(child, 'exit')])
  return child
}

export async function kill(child: ChildProcess) {
  if (child.exitCode !== null) return
  const gone = once(child, 'exit')
  child.kill('SIGKILL')
  await gone
}

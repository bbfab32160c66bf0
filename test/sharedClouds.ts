import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Readable } from 'node:stream'
import { firebaseProject, hasFirebaseEmulators, startFirebase } from './firebase'

/** A service for several players, with its address for `--cloud`. */
export interface SharedCloud {
  address: string
  /** Address of its pages for phones and televisions. */
  pages: string
  stop(): Promise<void>
}

/** The kinds of shared service. Tests that need one run with each kind that is available. */
export const sharedClouds = [
  { name: 'the service of npm run cloud', isHere: true, start: startOwnService },
  {
    name: firebaseProject,
    isHere: hasFirebaseEmulators,
    async start(): Promise<SharedCloud> {
      const { file, config, stop } = await startFirebase()
      return { address: `firebase:${file}`, pages: `http://${config.emulators!.hosting}`, stop }
    },
  },
]

async function startOwnService(): Promise<SharedCloud> {
  const data = mkdtempSync(join(tmpdir(), 'telvane-cloud-'))
  const program: ChildProcess = spawn(
    process.execPath,
    ['scripts/cloud.mjs', '--port', '0', '--data', data],
    { stdio: ['ignore', 'pipe', 'inherit'] },
  )
  const address = await printed(program.stdout!, /http:\S+/)
  return {
    address,
    pages: address,
    async stop() {
      program.kill()
      await once(program, 'exit')
      rmSync(data, { recursive: true, maxRetries: 10 })
    },
  }
}

/** Waits until a program prints something that matches, and returns the match. */
export async function printed(output: Readable, pattern: RegExp): Promise<string> {
  let text = ''
  for await (const piece of output.iterator({ destroyOnReturn: false })) {
    text += piece
    const found = pattern.exec(text)
    if (found) return found[0]
  }
  throw new Error(`It ended without ${pattern}:\n${text}`)
}

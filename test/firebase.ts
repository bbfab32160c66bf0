import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { firestoreEmulator } from '../scripts/setup.mjs'
import type { FirebaseConfig } from '../src/device/account/firebase/config'

export const hasFirebaseEmulators = firestoreEmulator !== undefined

/** Name for test titles. Without the emulators, it says why the tests are skipped. */
export const firebaseProject = hasFirebaseEmulators
  ? 'a Firebase project'
  : 'a Firebase project (no emulator)'

export interface EmulatedProject {
  config: FirebaseConfig
  /** A file with this configuration for `--cloud`. */
  file: string
  sdk: string
  /** Folder with the npm packages of the Cloud Functions. */
  libraries: string
  /** Sends a request directly to the emulator for accounts or documents. */
  ask(emulator: 'auth' | 'firestore', path: string, request?: RequestInit): Promise<unknown>
  /** Calls a function with a token created by the test. */
  callAs(token: string, name: string): Promise<string>
  stop(): Promise<void>
}

/**
 * Starts a project on this machine with everything that `firebase deploy` deploys. Installs the tools the first time.
 */
export async function startFirebase(env: Record<string, string> = {}): Promise<EmulatedProject> {
  const { sdk, tools, libraries } = await prepare()
  const folder = mkdtempSync(join(tmpdir(), 'telvane-firebase-'))
  const [documents, auth, functions, hosting, hub, logging] = await freePorts(6)
  const projectId = 'demo-telvane'
  cpSync('firebase', folder, { recursive: true, filter: path => !path.endsWith('node_modules') })
  symlinkSync(join(libraries, 'node_modules'), join(folder, 'functions/node_modules'))
  writeFileSync(
    join(folder, 'functions/.secret.local'),
    `TELVANE_MODEL_KEY=${env.TELVANE_MODEL_KEY ?? 'none'}`,
  )
  const emulators = {
    auth: { port: auth },
    functions: { port: functions },
    hosting: { port: hosting },
    hub: { port: hub },
    logging: { port: logging },
    ui: { enabled: false },
  }
  const settings = JSON.parse(readFileSync(join(folder, 'firebase.json'), 'utf8'))
  writeFileSync(join(folder, 'firebase.json'), JSON.stringify({ ...settings, emulators }))

  const programs = [
    start(firestoreEmulator!, [
      'start',
      '--host=127.0.0.1',
      `--port=${documents}`,
      '--rules=firebase/firestore.rules',
    ]),
    start(
      process.execPath,
      [
        join(tools, 'node_modules/firebase-tools/lib/bin/firebase.js'),
        ...['emulators:start', '--only', 'auth,functions,hosting', '--project', projectId],
      ],
      {
        cwd: folder,
        env: {
          ...process.env,
          ...env,
          FIRESTORE_EMULATOR_HOST: `127.0.0.1:${documents}`,
          TELVANE_LINK_PAGE: `http://127.0.0.1:${hosting}`,
        },
      },
    ),
  ]
  const stop = async () => {
    await Promise.all(programs.map(end))
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 })
  }
  try {
    await Promise.all([said(programs[0]!, /is now running/), said(programs[1]!, /All emulators ready/)])
  } catch (error) {
    await stop()
    throw error
  }

  const addresses = {
    auth: `127.0.0.1:${auth}`,
    firestore: `127.0.0.1:${documents}`,
    functions: `127.0.0.1:${functions}`,
    hosting: `127.0.0.1:${hosting}`,
  }
  const ask = async (emulator: 'auth' | 'firestore', path: string, request?: RequestInit) => {
    const headers = { authorization: 'Bearer owner', 'content-type': 'application/json' }
    const answer = await fetch(`http://${addresses[emulator]}${path}`, { headers, ...request })
    return answer.json()
  }
  // Prevents callers from finding out which accounts exist. In new Firebase projects, this is the default.
  await ask(
    'auth',
    `/identitytoolkit.googleapis.com/v2/projects/${projectId}/config?updateMask=emailPrivacyConfig`,
    {
      method: 'PATCH',
      body: '{"emailPrivacyConfig":{"enableImprovedEmailPrivacy":true}}',
    },
  )
  const callAs = async (token: string, name: string) => {
    const answer = await fetch(`http://${addresses.functions}/${projectId}/us-central1/${name}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: '{"data":{}}',
    })
    return answer.text()
  }
  // Calls the functions in advance, because the first call of each is slow.
  await Promise.all(['documents', 'pages'].map(name => callAs('nobody', name)))
  const config = { projectId, apiKey: 'demo', emulators: addresses }
  const file = join(folder, 'project.json')
  writeFileSync(file, JSON.stringify(config))
  return {
    config,
    file,
    sdk,
    libraries,
    stop,
    ask,
    callAs,
  }
}

/** Installs the emulators and libraries, and returns their paths. */
async function prepare(): Promise<{ sdk: string; tools: string; libraries: string }> {
  const preparing = spawn(process.execPath, ['scripts/firebase.mjs'], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const ended = once(preparing, 'exit')
  const lines = (await text(preparing.stdout)).trim().split('\n')
  const [code] = await ended
  if (code !== 0) throw new Error('The emulators could not be installed')
  return JSON.parse(lines.at(-1)!)
}

/** Starts a program in its own process group, so that the processes it starts can be ended together with it. */
function start(command: string, args: string[], options = {}) {
  const program = spawn(command, args, { stdio: ['ignore', 'pipe', 'pipe'], detached: true, ...options })
  const endNow = () => endGroup(program, 'SIGKILL')
  process.once('exit', endNow)
  program.once('exit', () => process.off('exit', endNow))
  return program
}

async function end(program: ChildProcess) {
  if (program.exitCode !== null || program.signalCode !== null) return
  const ended = once(program, 'exit')
  endGroup(program, 'SIGKILL')
  await ended
}

function endGroup({ pid }: ChildProcess, signal: NodeJS.Signals) {
  try {
    process.kill(-pid!, signal)
  } catch {
    // The process group has already ended.
  }
}

function said(program: ChildProcess, sign: RegExp) {
  return new Promise<void>((resolve, reject) => {
    let text = ''
    const read = (piece: Buffer) => {
      text += piece
      if (process.env.TELVANE_SHOW_EMULATORS) process.stderr.write(piece)
      if (sign.test(text)) resolve()
    }
    program.stdout!.on('data', read)
    program.stderr!.on('data', read)
    program.once('exit', code => reject(new Error(`An emulator ended (${code}):\n${text}`)))
  })
}

/**
 * Finds free ports below the range that the system assigns automatically, so that no other program gets one before its
 * emulator has opened it.
 */
async function freePorts(count: number): Promise<number[]> {
  const ports: number[] = []
  for (let port = 20_000 + (process.pid % 500) * 20; ports.length < count; port++) {
    const server = createServer().listen(port, '127.0.0.1')
    const isFree = await once(server, 'listening').then(
      () => true,
      () => false,
    )
    if (!isFree) continue
    ports.push(port)
    await new Promise(resolve => server.close(resolve))
  }
  return ports
}

import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { newWebSocketRpcSession } from 'capnweb'
import { type Browser, chromium, type Page } from 'playwright-core'
import { WebSocket } from 'ws'
import type { DeviceApi } from '../src/device/api'

/** Window sizes as in `src/device/windowPlace.ts`; a TV renders 960 × 540 at twice the resolution. */
export const screens = {
  phone: { viewport: { width: 393, height: 852 }, deviceScaleFactor: 2, hasTouch: true },
  tablet: { viewport: { width: 1080, height: 700 }, deviceScaleFactor: 1.5, hasTouch: true },
  tv: { viewport: { width: 960, height: 540 }, deviceScaleFactor: 2 },
} as const

export interface PlayerOptions {
  device?: keyof typeof screens
  /**
   * An existing data folder, which is kept. By default, a new one is created, and `stop` deletes it, even when it
   * simulates a crash.
   */
  data?: string
  /** Settings as environment variables. */
  env?: Record<string, string>
  args?: string[]
  /** Start script; that of `npm start` by default. */
  script?: string
}

/** Starts the real program as `npm start` does, but without its own window. */
export async function startPlayer({
  device = 'tablet',
  data,
  env,
  args = [],
  script = 'scripts/start.mjs',
}: PlayerOptions = {}) {
  const dataDir = data ?? mkdtempSync(join(tmpdir(), 'telvane-test-'))
  const program = spawn(
    process.execPath,
    [script, '--no-window', '--port', '0', '--device', device, '--data', dataDir, ...args],
    { env: { ...process.env, TELVANE_LOCALE: 'es-ES', ...env }, stdio: ['ignore', 'pipe', 'pipe'] },
  )
  endWithTests(program)
  return {
    address: await printedAddress(program),
    dataDir,
    program,
    /** Stops the program as Ctrl+C does, or kills it to simulate a crash. */
    async stop(signal: 'SIGINT' | 'SIGKILL' = 'SIGINT') {
      const ended = once(program, 'exit')
      if (program.exitCode === null && program.kill(signal)) await ended
      if (!data) rmSync(dataDir, { recursive: true, force: true, maxRetries: 10 })
    },
  }
}

/** Stops the program even if a test or hook fails early. */
function endWithTests(program: ChildProcess) {
  const end = () => program.kill('SIGKILL')
  // Runs before the other exit listeners: in benchmarks, one of them removes the temporary folder.
  process.prependOnceListener('exit', end)
  program.once('exit', () => process.off('exit', end))
}
// The test runner ends the process of a test file with SIGTERM, which would otherwise skip the exit listeners.
process.once('SIGTERM', () => process.exit())

/** Simulates a crash in a decoder. */
export function killMediaProcess(program: ChildProcess) {
  const found = execFileSync('pgrep', ['-P', String(program.pid), '-f', '/player.js'])
  process.kill(Number(String(found).trim()), 'SIGKILL')
}

function printedAddress(program: ChildProcess) {
  return new Promise<string>((resolve, reject) => {
    let printed = ''
    program.stderr!.on('data', (text: Buffer) => {
      printed += text
      console.error(String(text).trimEnd())
    })
    program.stdout!.on('data', (text: Buffer) => {
      printed += text
      const address = /^http:\S+$/m.exec(printed)
      if (address) resolve(address[0])
    })
    program.once('exit', code =>
      reject(new Error(`The player ended (${code}) without an address.\n${printed}`)),
    )
  })
}

let browser: Promise<Browser> | undefined

/** Opens a window on a running player. All windows in a test file share one browser. */
export async function openWindow(address: string, device: keyof typeof screens = 'tablet'): Promise<Page> {
  browser ??= chromium.launch({
    executablePath: '/usr/bin/chromium',
    args: [
      '--autoplay-policy=no-user-gesture-required',
      '--disable-quic',
      '--disable-background-networking',
      // Otherwise a test page that replaces the player's own couldn't connect to the device: the browser would treat it
      // as an external site.
      '--disable-features=LocalNetworkAccessChecks',
    ],
  })
  const context = await (await browser).newContext({ ...screens[device], locale: 'es-ES' })
  const page = await context.newPage()
  await page.goto(address)
  return page
}

export async function closeBrowser() {
  await (await browser)?.close()
  browser = undefined
}

/** Connects to the device as a window's page does, but without the window. */
export async function connectToDevice(address: string) {
  // capnweb needs a global WebSocket, which Node 20 doesn't have.
  globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket
  const { origin, host } = new URL(address)
  const entry = await fetch(address, { redirect: 'manual' })
  const cookie = entry.headers.get('set-cookie')!.split(';')[0]!
  const socket = new WebSocket(`ws://${host}/device`, { origin, headers: { cookie } })
  await once(socket, 'open')
  return {
    device: newWebSocketRpcSession(socket as unknown as globalThis.WebSocket) as unknown as DeviceApi,
    close: () => socket.terminate(),
  }
}

/**
 * Calls the device over a new connection, as a window would. This disconnects any open window, because the device
 * serves only one.
 */
export async function askDevice<Answer>(address: string, ask: (device: DeviceApi) => Promise<Answer>) {
  const { device, close } = await connectToDevice(address)
  try {
    return await ask(device)
  } finally {
    close()
  }
}

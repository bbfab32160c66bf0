import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { newWebSocketRpcSession } from 'capnweb'
import { type Browser, chromium, type Page } from 'playwright-core'
import { WebSocket } from 'ws'
import type { DeviceApi } from '../src/device/api'

/** Window sizes as the launcher gives them; a TV draws 960 × 540 at twice the pixels. */
export const screens = {
  phone: { viewport: { width: 393, height: 852 }, deviceScaleFactor: 2, hasTouch: true },
  tablet: { viewport: { width: 1080, height: 700 }, deviceScaleFactor: 1.5, hasTouch: true },
  tv: { viewport: { width: 960, height: 540 }, deviceScaleFactor: 2 },
} as const

export interface PlayerOptions {
  device?: keyof typeof screens
  /** A folder to go on with; a fresh one by default, removed at the end. */
  data?: string
  /** Settings as environment variables. */
  env?: Record<string, string>
  args?: string[]
  /** What starts it: that of `npm start` by default. */
  script?: string
}

/** Starts the real program as `npm start` does, without a window of its own. */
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
    /** Ends it like Ctrl-C, or at once as a crash would. */
    async stop(signal: 'SIGINT' | 'SIGKILL' = 'SIGINT') {
      const ended = once(program, 'exit')
      if (program.exitCode === null && program.kill(signal)) await ended
      if (!data) rmSync(dataDir, { recursive: true, force: true, maxRetries: 10 })
    },
  }
}

/** Also when a test or a hook fails before it comes to the end of what it has started. */
function endWithTests(program: ChildProcess) {
  const end = () => program.kill('SIGKILL')
  // Before the temporary folder goes.
  process.prependOnceListener('exit', end)
  program.once('exit', () => process.off('exit', end))
}
// So is the process of a test file ended, which would skip what listens for its exit.
process.once('SIGTERM', () => process.exit())

/** As a broken decoder would. */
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

/** A window on a running player. One browser serves all windows of a test file. */
export async function openWindow(address: string, device: keyof typeof screens = 'tablet'): Promise<Page> {
  browser ??= chromium.launch({
    executablePath: '/usr/bin/chromium',
    args: [
      '--autoplay-policy=no-user-gesture-required',
      '--disable-quic',
      '--disable-background-networking',
      // A test page that stands in for the player's own counts as foreign otherwise.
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

/** The line that a window's page has to the device, without the window. */
export async function connectToDevice(address: string) {
  // Node 20 has no WebSocket of its own, and capnweb compares with the global one.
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

/** Does something through the line of a window. An open window loses its own line to it. */
export async function askDevice<Answer>(address: string, ask: (device: DeviceApi) => Promise<Answer>) {
  const { device, close } = await connectToDevice(address)
  try {
    return await ask(device)
  } finally {
    close()
  }
}

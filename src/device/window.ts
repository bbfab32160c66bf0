import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { accessSync, constants, mkdirSync, readdirSync, readFileSync, readlinkSync, rmSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { DeviceKind } from './options'
import { heightOfTv, placeArguments } from './windowPlace'

export interface WindowOptions {
  address: string
  kind: DeviceKind
  dataDir: string
  /** Language and country of the device, as in "es-ES". */
  locale: string
}

/** Opens the player's window in the machine's Chromium; undefined where there is no display or no browser. */
export async function openWindow(options: WindowOptions): Promise<ChildProcess | undefined> {
  const { address, kind, dataDir, locale } = options
  const browser = findBrowser()
  if (!browser || !(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)) return undefined
  const profile = join(dataDir, 'window')
  await closeAbandonedWindow(profile)
  mkdirSync(profile, { recursive: true })
  const shape =
    kind === 'tv'
      ? [
          '--kiosk',
          '--window-position=0,0',
          // On a TV, the remote can't answer the browser's question about the microphone.
          '--auto-accept-camera-and-microphone-capture',
          `--force-device-scale-factor=${screenHeight() / heightOfTv}`,
        ]
      : []
  return spawn(
    browser,
    [
      `--app=${address}`,
      profileOption(profile),
      ...(await placeArguments(profile, kind)),
      ...shape,
      // The browser itself may only be installed in English, but pages should still see the right language.
      `--accept-lang=${[...new Set([locale, new Intl.Locale(locale).language])]}`,
      '--no-first-run',
      '--no-default-browser-check',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      '--disable-features=Translate',
      // After a power cut it would offer to restore the old pages.
      '--hide-crash-restore-bubble',
      '--autoplay-policy=no-user-gesture-required',
      // Otherwise some desktops first ask for the password of their key ring.
      '--password-store=basic',
      // Chromium refuses to run its sandbox as root.
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ],
    {
      stdio: 'ignore',
      // Until the page is there, the window shows the colour of the desktop's theme.
      env: { ...process.env, GTK_THEME: 'Adwaita:dark' },
    },
  )
}

/** Closes the browser, even if it is busy. */
export async function closeWindow(browser: ChildProcess) {
  const isOpen = () => browser.exitCode === null && browser.signalCode === null
  browser.kill()
  await waitWhile(isOpen)
  if (isOpen()) browser.kill('SIGKILL')
}

const profileOption = (profile: string) => `--user-data-dir=${profile}`

/**
 * A killed player leaves its window behind. A new browser would pass the address to that one and exit immediately. By
 * now we hold the lock on the data folder, so nobody else is using that window.
 */
async function closeAbandonedWindow(profile: string) {
  const lock = join(profile, 'SingletonLock')
  const pid = processOfLock(lock)
  const isOpen = () => pid !== undefined && commandOf(pid).includes(`${profileOption(profile)} `)
  if (isOpen()) {
    process.kill(pid!)
    await waitWhile(isOpen)
    if (isOpen()) process.kill(pid!, 'SIGKILL')
  }
  // If the machine has been renamed since, a stale lock would keep the browser from starting.
  rmSync(lock, { force: true })
}

/** The browser's lock is a link to "HOST-PROCESS". */
function processOfLock(lock: string): number | undefined {
  try {
    return Number(/-(\d+)$/.exec(readlinkSync(lock))?.[1]) || undefined
  } catch {
    return undefined
  }
}

/** The command line, with a space after each argument. */
function commandOf(pid: number): string {
  try {
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8').replaceAll('\0', ' ')
  } catch {
    return ''
  }
}

const patienceMs = 3000

async function waitWhile(isSo: () => boolean) {
  const end = Date.now() + patienceMs
  while (isSo() && Date.now() < end) await sleep(20)
}

function findBrowser() {
  const names = ['google-chrome-stable', 'google-chrome', 'chromium', 'chromium-browser']
  const folders = (process.env.PATH ?? '').split(delimiter)
  return names.flatMap(name => folders.map(folder => join(folder, name))).find(isExecutable)
}

function isExecutable(file: string) {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** The height of the first connected screen in pixels; full HD if unknown. */
function screenHeight() {
  try {
    const screen = execFileSync('xrandr', {
      encoding: 'utf8',
      stdio: ['ignore', 'pipe', 'ignore'],
      timeout: 500,
    })
    const height = Number(/current \d+ x (\d+)/.exec(screen)?.[1])
    if (height) return height
  } catch {
    // Not installed, or no X server: the kernel may know.
  }
  try {
    for (const connector of readdirSync('/sys/class/drm').filter(name => name.includes('-'))) {
      const height = Number(
        /^\d+x(\d+)/.exec(readFileSync(join('/sys/class/drm', connector, 'modes'), 'utf8'))?.[1],
      )
      if (height) return height
    }
  } catch {
    // No such folder on this system.
  }
  return 1080
}

import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { accessSync, constants, readdirSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import type { DeviceKind } from './options'

const sizes: Record<DeviceKind, { width: number; height: number }> = {
  phone: { width: 393, height: 852 },
  tablet: { width: 1080, height: 700 },
  // Sets report this size and draw it with as many pixels as they have.
  tv: { width: 960, height: 540 },
}

/** Opens the player's window in the machine's Chromium; undefined where there is no display or no browser. */
export function openWindow(address: string, kind: DeviceKind, dataDir: string): ChildProcess | undefined {
  const browser = findBrowser()
  if (!browser || !(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)) return undefined
  const shape =
    kind === 'tv'
      ? [
          '--kiosk',
          '--window-position=0,0',
          `--force-device-scale-factor=${screenHeight() / sizes.tv.height}`,
        ]
      : []
  return spawn(
    browser,
    [
      `--app=${address}`,
      `--user-data-dir=${join(dataDir, 'window')}`,
      `--window-size=${sizes[kind].width},${sizes[kind].height}`,
      ...shape,
      '--no-first-run',
      '--no-default-browser-check',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      '--disable-features=Translate',
      '--autoplay-policy=no-user-gesture-required',
      // Chromium refuses its sandbox to root.
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ],
    { stdio: 'ignore' },
  )
}

function findBrowser() {
  const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome']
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

/** Pixels of the first connected screen; sets and monitors that don't tell are taken for full HD. */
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

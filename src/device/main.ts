import type { ChildProcess } from 'node:child_process'
import { realpathSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { Device } from './device'
import { readOptions, usage } from './options'
import { type Answer, type ServerRoutes, WindowServer } from './server'
import { closeWindow, openWindow } from './window'
import { Windows } from './windows'

/** Resolves the link `dist/page`, because later builds change its target. */
const builtPage = () => realpathSync(fileURLToPath(new URL('../page', import.meta.url)))
const longestEndMs = 10_000

/** Serves the page from its sources instead of the built one. */
export interface PageWorkshop {
  answer: Answer
  upgrades: ServerRoutes['upgrades']
  close(): Promise<unknown>
}

/** Starts the player, which runs until its window closes or the process is stopped. */
export async function run(args: string[], workshop?: PageWorkshop) {
  if (args.includes('--help')) return void console.log(usage)
  const options = readOptions(args)

  const device = await Device.start(options)
  const windows = new Windows(() => device.newSession())
  const server = await WindowServer.open({
    dataDir: options.dataDir,
    pageDir: workshop ? '' : builtPage(),
    port: options.port,
    routes: {
      requests: device.routes.requests,
      upgrades: { ...device.routes.upgrades, ...workshop?.upgrades, '/device': windows.accept },
      page: workshop?.answer,
    },
  })

  let browser: ChildProcess | undefined
  let ended = false
  const end = async () => {
    if (ended) return
    ended = true
    // A service that hangs must not keep the process running.
    setTimeout(() => process.exit(1), longestEndMs)
    windows.close()
    // Connections that were handed to the player process keep the server open until that process ends, so both are
    // stopped at the same time.
    await Promise.all([browser && closeWindow(browser), server.close(), device.stop(), workshop?.close()])
    process.exit(0)
  }
  process.on('SIGINT', end)
  process.on('SIGTERM', end)
  process.on('SIGHUP', end)

  const openByHand = (reason: string) => {
    console.log(`${reason} Open this address in a browser:`)
    console.log(server.address)
  }
  if (!options.window) return console.log(server.address)
  const { locale } = device.parts.platform.profile
  browser = await openWindow({ ...options, address: server.newAddress(), locale })
  if (!browser) return openByHand('No display or browser found.')
  browser.once('error', error => openByHand(`The window could not be opened: ${error.message}.`))
  // The player ends with its window, not only with the browser: the browser keeps running while it shows anything else,
  // such as a page opened from a link.
  windows.onClosed = end
  browser.once('exit', code => {
    if (code === 0 || windows.hasBeenUsed) return end()
    openByHand('The browser closed without showing the player.')
  })
  console.log('The player is open. Press Ctrl+C to quit.')
}

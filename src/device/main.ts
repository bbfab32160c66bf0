import { fileURLToPath } from 'node:url'
import { Device } from './device'
import { readOptions, usage } from './options'
import { WindowServer } from './server'
import { openWindow } from './window'
import { Windows } from './windows'

const pageDir = fileURLToPath(new URL('../page', import.meta.url))

/** Runs the player until its window closes or someone ends it. */
export async function run(args: string[]) {
  if (args.includes('--help')) return void console.log(usage)
  const options = readOptions(args)

  const device = await Device.start(options)
  const windows = new Windows(() => device.newSession())
  const server = await WindowServer.open({
    dataDir: options.dataDir,
    pageDir,
    port: options.port,
    routes: {
      requests: device.routes.requests,
      upgrades: { ...device.routes.upgrades, '/device': windows.accept },
    },
  })

  let ended = false
  const end = async () => {
    if (ended) return
    ended = true
    browser?.kill()
    windows.close()
    // Connections that were handed to the player process keep the server open until that ends.
    await Promise.all([server.close(), device.stop()])
    process.exit(0)
  }
  process.on('SIGINT', end)
  process.on('SIGTERM', end)
  process.on('SIGHUP', end)

  const browser = options.window ? openWindow(server.address, options.kind, options.dataDir) : undefined
  browser?.once('exit', end)
  browser?.once('error', error => console.error(`The window didn't open: ${error.message}`))
  if (!browser && options.window) console.log('There is no display here. Open this address in a browser:')
  console.log(browser ? 'The player is open. Ctrl-C ends it.' : server.address)
}

import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import { parseArgs } from 'node:util'

export type DeviceKind = 'phone' | 'tablet' | 'tv'

export interface DeviceOptions {
  kind: DeviceKind
  manufacturer: string
  dataDir: string
  /** 0 for any free port; undefined for the one used last time, if it is free. */
  port?: number
  window: boolean
  /**
   * Address of a cloud service shared by several players, or "firebase:FILE". By default, the shared service that the
   * user is signed in to, or else the player's own.
   */
  cloud?: string
}

export const usage = `Telvane Quor

  npm start -- [options]

  --device phone|tablet|tv   what the player behaves as (tablet)
  --manufacturer NAME        amazon hides “Continue with Google”
  --data DIR                 data folder (~/.telvane-quor);
                             players with separate folders run side by side
  --port N                   local port, 0 for any free one (the last one used)
  --cloud ADDRESS            cloud service shared by several players, as started by
                             npm run cloud (the one you are signed in to, or else the
                             player's own), or firebase:FILE with the configuration
                             of a Firebase project
  --no-window                open no window: print its address and keep running
  --help                     show this text
`

/** Parses the command line. If an option is invalid, throws an error with a message for the user at the terminal. */
export function readOptions(args: string[]): DeviceOptions {
  const { values } = parseArgs({
    args,
    allowNegative: true,
    options: {
      device: { type: 'string', default: 'tablet' },
      manufacturer: { type: 'string', default: '' },
      data: { type: 'string', default: join(homedir(), '.telvane-quor') },
      port: { type: 'string' },
      window: { type: 'boolean', default: true },
      cloud: { type: 'string', default: process.env.TELVANE_CLOUD },
    },
  })
  if (!['phone', 'tablet', 'tv'].includes(values.device)) {
    throw new Error(`--device must be phone, tablet or tv, not "${values.device}".`)
  }
  const port = values.port === undefined ? undefined : Number(values.port)
  if (port !== undefined && !(Number.isInteger(port) && port >= 0 && port < 65536)) {
    throw new Error(`--port must be a number from 0 to 65535, not "${values.port}".`)
  }
  return {
    cloud: values.cloud ? cloudAddress(values.cloud) : undefined,
    kind: values.device as DeviceKind,
    manufacturer: values.manufacturer,
    dataDir: resolve(values.data),
    port,
    window: values.window,
  }
}

function cloudAddress(text: string): string {
  if (text.startsWith('firebase:')) return `firebase:${resolve(text.slice('firebase:'.length))}`
  const address = /^https?:\/\//i.test(text) ? text : `http://${text}`
  if (!URL.canParse(address)) {
    throw new Error(`--cloud must be an address like http://192.168.1.20:8787, not "${text}".`)
  }
  return new URL(address).href
}

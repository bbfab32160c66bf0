import { randomBytes, timingSafeEqual } from 'node:crypto'
import { readFileSync, statSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join, normalize, sep } from 'node:path'
import type { Duplex } from 'node:stream'

export type Answer = (request: IncomingMessage, response: ServerResponse) => void

export interface ServerRoutes {
  /** Handlers by the first part of the path, such as "/artwork". */
  requests: Record<string, Answer>
  /** Handles all other requests. If missing, they are answered with the files of the built page. */
  page?: Answer
  /** WebSocket handlers by path. */
  upgrades: Record<string, (request: IncomingMessage, socket: Duplex, head: Buffer) => void>
}

interface Door {
  /** The key in the address that the user can open by hand. New at each start. */
  key: string
  /** Authenticates all further requests of the window. Stored, so that an open window can reconnect after a restart. */
  cookie: string
  port: number
}

const contentTypes: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.woff2': 'font/woff2',
}

/**
 * Serves the page, and everything that it requests from the device, on one port. The port is only open to this machine
 * and only answers the player's own window: any page in the same browser can reach it, so each request must name our
 * host, come from our pages and carry our cookie, which is only set for an address with a valid key.
 */
export class WindowServer {
  readonly #door: Door
  /** Keys that are valid only once, from `newAddress`. */
  readonly #singleKeys = new Set<string>()
  readonly #server: Server
  readonly #pageDir: string
  readonly #routes: ServerRoutes

  private constructor(door: Door, pageDir: string, routes: ServerRoutes) {
    this.#door = door
    this.#pageDir = pageDir
    this.#routes = routes
    this.#server = createServer((request, response) => this.#answer(request, response))
    this.#server.on('upgrade', (request, socket, head) => this.#upgrade(request, socket, head))
  }

  static async open(options: { dataDir: string; pageDir: string; port?: number; routes: ServerRoutes }) {
    const doorFile = join(options.dataDir, 'window.json')
    const last = readDoor(doorFile)
    const door: Door = {
      key: token(),
      cookie: last?.cookie ?? token(),
      port: options.port ?? last?.port ?? 0,
    }
    const server = new WindowServer(door, options.pageDir, options.routes)
    await server.#listen(options.port === undefined)
    writeFileSync(doorFile, JSON.stringify({ cookie: door.cookie, port: door.port }), { mode: 0o600 })
    return server
  }

  get port() {
    return this.#door.port
  }

  /** The address that gives a browser access, to be printed in the terminal. Valid until the player stops. */
  get address() {
    return this.#addressWith(this.#door.key)
  }

  /** An address that works only once, because everybody on this machine can read the command that opens the window. */
  newAddress() {
    const key = token()
    this.#singleKeys.add(key)
    return this.#addressWith(key)
  }

  async close() {
    this.#server.closeAllConnections()
    await new Promise(resolve => this.#server.close(resolve))
  }

  #addressWith(key: string) {
    return `http://127.0.0.1:${this.port}/?key=${key}`
  }

  async #listen(anyPortWillDo: boolean) {
    const listen = (port: number) =>
      new Promise<void>((resolve, reject) => {
        this.#server.once('error', reject)
        this.#server.listen(port, '127.0.0.1', () => {
          this.#server.off('error', reject)
          resolve()
        })
      })
    try {
      await listen(this.#door.port)
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
      if (!anyPortWillDo)
        throw new Error(`Port ${this.#door.port} is in use by another program.`, { cause: error })
      await listen(0)
    }
    this.#door.port = (this.#server.address() as AddressInfo).port
  }

  #answer(request: IncomingMessage, response: ServerResponse) {
    const url = addressOf(request)
    const key = url?.searchParams.get('key')
    if (url?.pathname === '/' && key && this.#isOurHost(request) && this.#takeKey(key)) {
      const cookie = `${this.#cookieName}=${this.#door.cookie}; HttpOnly; SameSite=Strict; Path=/; Max-Age=31536000`
      response.writeHead(302, { location: '/', 'set-cookie': cookie, 'cache-control': 'no-store' }).end()
      return
    }
    if (!url || !this.#isOurWindow(request)) {
      response.writeHead(403, { 'content-type': 'text/plain; charset=utf-8' })
      response.end(
        'To give this browser access, open the full address that the player printed when it last started. If it opened a window instead, restart it with --no-window.',
      )
      return
    }
    const route = this.#routes.requests[`/${url.pathname.split('/')[1]}`] ?? this.#routes.page
    if (route) route(request, response)
    else void this.#sendPageFile(url.pathname, response)
  }

  #upgrade(request: IncomingMessage, socket: Duplex, head: Buffer) {
    // A client that disconnects halfway must not crash the player.
    socket.on('error', () => socket.destroy())
    const route = this.#routes.upgrades[addressOf(request)?.pathname ?? '']
    // Any page may open a WebSocket to this port, so the request must have an origin. `#isOurWindow` only checks it if
    // there is one.
    if (route && request.headers.origin && this.#isOurWindow(request)) route(request, socket, head)
    else socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\nContent-Length: 0\r\n\r\n')
  }

  async #sendPageFile(path: string, response: ServerResponse) {
    try {
      const file = normalize(join(this.#pageDir, path === '/' ? 'index.html' : decodeURIComponent(path)))
      if (!file.startsWith(this.#pageDir + sep) || !statSync(file).isFile()) throw new Error('no such page')
      const body = await readFile(file)
      response.writeHead(200, {
        'content-type': contentTypes[extname(file)] ?? 'application/octet-stream',
        // The names of built assets contain a hash, so the content under a name never changes.
        'cache-control': path.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-cache',
        'content-security-policy': "frame-ancestors 'none'",
        'x-content-type-options': 'nosniff',
      })
      response.end(body)
    } catch {
      response.writeHead(404).end()
    }
  }

  #takeKey(key: string) {
    return this.#singleKeys.delete(key) || same(key, this.#door.key)
  }

  // Contains the port, because browsers share cookies between ports and two players may be running.
  get #cookieName() {
    return `telvane_${this.port}`
  }

  #isOurHost(request: IncomingMessage) {
    return [`127.0.0.1:${this.port}`, `localhost:${this.port}`].includes(request.headers.host ?? '')
  }

  #isOurWindow(request: IncomingMessage) {
    const { origin, host, cookie = '' } = request.headers
    if (!this.#isOurHost(request) || (origin && origin !== `http://${host}`)) return false
    // Pages from other ports on this machine count as the same site, so the browser adds our cookie to their requests.
    if (['same-site', 'cross-site'].includes(String(request.headers['sec-fetch-site']))) return false
    const shown = cookie.split(/;\s*/).find(pair => pair.startsWith(`${this.#cookieName}=`))
    return shown !== undefined && same(shown.slice(this.#cookieName.length + 1), this.#door.cookie)
  }
}

/** The URL of a request; undefined if it is invalid, because a client can send anything. */
function addressOf({ url = '/' }: IncomingMessage): URL | undefined {
  const base = 'http://localhost'
  return URL.canParse(url, base) ? new URL(url, base) : undefined
}

function readDoor(file: string): Partial<Door> | undefined {
  try {
    const { cookie, port } = JSON.parse(readFileSync(file, 'utf8'))
    return {
      cookie: typeof cookie === 'string' && cookie.length >= 32 ? cookie : undefined,
      port: Number.isInteger(port) ? port : undefined,
    }
  } catch {
    return undefined
  }
}

const token = () => randomBytes(24).toString('base64url')

function same(shown: string, expected: string) {
  const a = Buffer.from(shown)
  const b = Buffer.from(expected)
  return a.length === b.length && timingSafeEqual(a, b)
}

import { once } from 'node:events'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { log } from '../../core/log'

/** Answers the requests of one route. `path` contains the decoded parts after the first, which selects the route. */
export type LoopbackAnswer = (call: {
  request: IncomingMessage
  response: ServerResponse
  path: string[]
  query: URLSearchParams
}) => Promise<void>

/**
 * An HTTP server for players on this machine. It answers any number of requests at the same time, so that a player can
 * open the next stream before closing the last. Each route decides who may request what: see `StreamTokens`.
 */
export class LoopbackServer {
  readonly #server: Server
  readonly #routes: Record<string, LoopbackAnswer>
  readonly origin: string

  /** Starts a server. The first part of a request's path selects its route. */
  static async start(routes: Record<string, LoopbackAnswer>): Promise<LoopbackServer> {
    const server = createServer({ noDelay: true })
    // Only removes the limit on how long a request may take to arrive. Responses have no limit, so a paused film can
    // keep its connection open for hours.
    server.requestTimeout = 0
    server.listen(0, '127.0.0.1')
    await once(server, 'listening')
    return new LoopbackServer(server, routes)
  }

  private constructor(server: Server, routes: Record<string, LoopbackAnswer>) {
    this.#server = server
    this.#routes = routes
    this.origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
    server.on('request', (request, response) => void this.#answer(request, response))
  }

  async close() {
    this.#server.closeAllConnections()
    await new Promise(resolve => this.#server.close(resolve))
  }

  async #answer(request: IncomingMessage, response: ServerResponse) {
    try {
      // Rejects requests for other host names. Otherwise, a web page could point its own host name at our address, and
      // then read our responses.
      const isForUs = request.headers.host === this.origin.slice('http://'.length)
      const { path, query } = addressOf(request)
      const route = isForUs && Object.hasOwn(this.#routes, path[0]!) && this.#routes[path[0]!]
      if (route) await route({ request, response, path: path.slice(1), query })
      else sendError(response, 404, 'not_found')
    } catch (error) {
      if (response.destroyed) return
      // Breaks the connection, so that a partial response isn't mistaken for the whole.
      if (response.headersSent) response.destroy()
      else sendError(response, 500, 'internal_error')
      log.error('[LoopbackServer]', error)
    }
  }
}

export function sendError(response: ServerResponse, status: number, error: string) {
  response.writeHead(status, { 'content-type': 'application/json; charset=utf-8' })
  response.end(JSON.stringify({ error }))
}

function addressOf({ url = '/' }: IncomingMessage) {
  const { pathname, searchParams } = new URL(url, 'http://127.0.0.1')
  return { path: pathname.split('/').slice(1).map(decodeURIComponent), query: searchParams }
}

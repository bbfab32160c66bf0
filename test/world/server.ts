import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'

/** A request as a service of the world sees it. */
export interface Call {
  method: string
  /** The path's parts, percent signs decoded: `/live/eva/a%26b/7.ts` is `['live', 'eva', 'a&b', '7.ts']`. */
  path: string[]
  query: URLSearchParams
  /** Header names in lower case; the log has them as they were sent. */
  headers: IncomingMessage['headers']
  /** The server as the client addressed it, for addresses in answers. */
  origin: string
  body: string
}

export type Chunks = Iterable<string | Uint8Array> | AsyncIterable<string | Uint8Array>

export interface Reply {
  status?: number
  headers?: Record<string, string>
  /** Chunks are taken only as fast as the client reads, and no further once it has gone. */
  body?: string | Uint8Array | Chunks
}

export type Service = (call: Call) => Reply | Promise<Reply>

/** What can go wrong with an answer. Several at once are possible. */
export interface Fault {
  /** Answer with this status and, without `body`, with an empty one. */
  status?: number
  headers?: Record<string, string>
  body?: string | Uint8Array
  /** Wait before the status line. */
  delayMs?: number
  /** Send this many bytes of the body, then nothing more, with the connection left open. */
  stallAfter?: number
  /** Send this many bytes of the body, then break the connection. */
  cutAfter?: number
  /** Only the next so many requests; all when absent. */
  times?: number
}

export interface LoggedRequest {
  at: Date
  method: string
  /** Path and query as sent. */
  address: string
  /** In the order and spelling of the wire. */
  headers: [name: string, value: string][]
  body: string
  status?: number
  bytesSent: number
  /** The answer was read to its end. */
  completed: boolean
}

export interface WorldServer {
  origin: string
  requests: LoggedRequest[]
  /** Spoils the answers to addresses that contain the text or fit the pattern. The result takes it back. */
  spoil(where: string | RegExp, fault: Fault): () => void
  close(): Promise<void>
}

/** Services are found by the first part of the path. */
export async function serve(services: Record<string, Service>, port = 0): Promise<WorldServer> {
  const requests: LoggedRequest[] = []
  let faults: { where: string | RegExp; fault: Fault; left: number }[] = []
  const sockets = new Set<Socket>()

  const faultFor = (address: string): Fault => {
    const hit = faults.find(
      ({ where, left }) =>
        left > 0 && (typeof where === 'string' ? address.includes(where) : address.search(where) >= 0),
    )
    if (hit) hit.left--
    return hit?.fault ?? {}
  }

  const server = createServer(async (request, response) => {
    const address = request.url ?? '/'
    const entry: LoggedRequest = {
      at: new Date(),
      method: request.method ?? 'GET',
      address,
      headers: pairs(request.rawHeaders),
      body: '',
      bytesSent: 0,
      completed: false,
    }
    requests.push(entry)
    response.on('finish', () => {
      entry.completed = true
    })
    try {
      entry.body = await textOf(request)
      const fault = faultFor(address)
      if (fault.delayMs) await pause(fault.delayMs, response)
      const answered =
        fault.status || fault.body !== undefined ? {} : await answer(services, request, entry.body)
      await send(response, { ...answered, ...definedOnly(fault, answered) }, fault, entry)
    } catch (error) {
      if (response.destroyed) return
      console.error(`${entry.method} ${address}:`, error)
      if (!response.headersSent) response.writeHead(500)
      response.end(String(error))
    }
  })
  server.on('connection', socket => {
    sockets.add(socket)
    socket.once('close', () => sockets.delete(socket))
  })
  server.listen(port, '127.0.0.1')
  await once(server, 'listening')

  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    requests,
    spoil(where, fault) {
      const entry = { where, fault, left: fault.times ?? Number.POSITIVE_INFINITY }
      faults = [entry, ...faults]
      return () => {
        faults = faults.filter(other => other !== entry)
      }
    },
    async close() {
      const closed = once(server, 'close')
      server.close()
      for (const socket of sockets) socket.destroy()
      await closed
    },
  }
}

async function answer(
  services: Record<string, Service>,
  request: IncomingMessage,
  body: string,
): Promise<Reply> {
  const origin = `http://${request.headers.host}`
  const url = new URL(request.url ?? '/', origin)
  const path = url.pathname.split('/').slice(1).map(decodeURIComponent)
  const service = services[path[0]!]
  if (!service) return { status: 404, body: 'Not found' }
  return service({
    method: request.method ?? 'GET',
    path,
    query: url.searchParams,
    headers: request.headers,
    origin,
    body,
  })
}

function definedOnly({ status, headers, body }: Fault, answered: Reply): Reply {
  return {
    ...(status && { status }),
    ...(body !== undefined && { body }),
    ...(headers && { headers: { ...answered.headers, ...headers } }),
  }
}

async function send(
  response: ServerResponse,
  reply: Reply,
  fault: Fault,
  entry: LoggedRequest,
): Promise<void> {
  const { status = 200, headers = {}, body = '' } = reply
  entry.status = status
  const whole = typeof body === 'string' || body instanceof Uint8Array
  response.writeHead(status, {
    ...(whole && { 'Content-Length': String(Buffer.byteLength(body)) }),
    ...headers,
  })
  if (entry.method === 'HEAD') {
    response.end()
    return
  }
  const limit = fault.stallAfter ?? fault.cutAfter ?? Number.POSITIVE_INFINITY
  for await (const chunk of whole ? [body] : body) {
    const bytes = typeof chunk === 'string' ? Buffer.from(chunk) : chunk
    const part = bytes.subarray(0, limit - entry.bytesSent)
    entry.bytesSent += part.length
    if (entry.bytesSent >= limit) {
      // Broken off only once all of it has left, so that the client sees exactly that much.
      response.write(part, () => fault.stallAfter === undefined && response.destroy())
      return
    }
    if (!response.write(part)) await drained(response)
    if (response.destroyed) return
  }
  response.end()
}

function drained(response: ServerResponse): Promise<void> {
  return new Promise(resolve => {
    const done = () => {
      response.off('drain', done).off('close', done)
      resolve()
    }
    response.on('drain', done).on('close', done)
  })
}

async function pause(ms: number, response: ServerResponse) {
  await new Promise<void>(resolve => {
    const timer = setTimeout(resolve, ms)
    response.once('close', () => {
      clearTimeout(timer)
      resolve()
    })
  })
}

async function textOf(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk)
  return Buffer.concat(chunks).toString()
}

function pairs(raw: string[]): [string, string][] {
  return Array.from({ length: raw.length / 2 }, (_, i) => [raw[2 * i]!, raw[2 * i + 1]!])
}

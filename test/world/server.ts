import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'
import { type Fault, Faults } from './faults'

/** A request to one of the simulated services. */
export interface Call {
  method: string
  /** The parts of the path, percent-decoded: `/live/eva/a%26b/7.ts` is `['live', 'eva', 'a&b', '7.ts']`. */
  path: string[]
  query: URLSearchParams
  /** With lower-case names; the log has them as they were sent. */
  headers: IncomingMessage['headers']
  /** The server's origin as the client addressed it, for URLs in responses. */
  origin: string
  body: string
  /** Resolves when the response has been sent, or the client has disconnected. */
  over: Promise<unknown>
}

export interface Reply {
  status?: number
  headers?: Record<string, string>
  /** Chunks are only generated as fast as the client reads them, and no more after it has disconnected. */
  body?: string | Uint8Array | Chunks
  /** Send no length, and end the body only by closing the connection, as scripts on providers' servers often do. */
  endsWithConnection?: boolean
}

export type Chunks = Iterable<string | Uint8Array> | AsyncIterable<string | Uint8Array>

export type Service = (call: Call) => Reply | Promise<Reply>

export interface LoggedRequest {
  at: Date
  method: string
  /** Path and query as sent. */
  address: string
  /** In the order and spelling in which they were sent. */
  headers: [name: string, value: string][]
  body: string
  status?: number
  bytesSent: number
  /** Whether the response was sent completely. */
  completed: boolean
}

export interface WorldServer {
  origin: string
  requests: LoggedRequest[]
  /** Applies a fault to addresses that contain the text or match the pattern. Returns a function that ends it. */
  spoil(where: string | RegExp, fault: Fault): () => void
  close(): Promise<void>
}

/** Starts a server for these services. The first part of a request's path selects the service. */
export async function serve(services: Record<string, Service>, port: number): Promise<WorldServer> {
  const requests: LoggedRequest[] = []
  const faults = new Faults()
  const sockets = new Set<Socket>()

  const server = createServer(async (request, response) => {
    const entry = logged(request)
    requests.push(entry)
    response.on('finish', () => {
      entry.completed = true
    })
    try {
      entry.body = await textOf(request)
      const fault = faults.take(entry.address)
      if (fault.delayMs) await pause(fault.delayMs, response)
      // The client may have given up in the meantime.
      if (response.destroyed) return
      if (fault.hangUp) response.destroy()
      else {
        const over = new Promise(resolve => response.once('close', resolve))
        await send(response, await replyTo(request, entry, services, fault, over), fault, entry)
        if (fault.thenRefusedMs)
          setTimeout(faults.add(entry.address, { status: 403 }), fault.thenRefusedMs).unref()
      }
    } catch (error) {
      if (response.destroyed) return
      console.error(`${entry.method} ${entry.address}:`, error)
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
    spoil: (where, fault) => faults.add(where, fault),
    async close() {
      const closed = once(server, 'close')
      server.close()
      for (const socket of sockets) socket.destroy()
      await closed
    },
  }
}

function logged({ method = 'GET', url = '/', rawHeaders }: IncomingMessage): LoggedRequest {
  const headers = Array.from({ length: rawHeaders.length / 2 }, (_, i): [string, string] => [
    rawHeaders[2 * i]!,
    rawHeaders[2 * i + 1]!,
  ])
  return { at: new Date(), method, address: url, headers, body: '', bytesSent: 0, completed: false }
}

/** The service's reply, or the one that a fault replaces it with. */
async function replyTo(
  { headers }: IncomingMessage,
  { method, address, body }: LoggedRequest,
  services: Record<string, Service>,
  fault: Fault,
  over: Promise<unknown>,
): Promise<Reply> {
  if (fault.status || fault.body !== undefined) return fault
  const origin = `http://${headers.host}`
  const url = new URL(address, origin)
  const path = url.pathname.split('/').slice(1).map(decodeURIComponent)
  const service = services[path[0]!]
  if (!service) return { status: 404, body: 'Not found' }
  const reply = await service({ method, path, query: url.searchParams, headers, origin, body, over })
  const endsWithConnection = fault.endsWithConnection ?? reply.endsWithConnection
  return { ...reply, headers: { ...reply.headers, ...fault.headers }, endsWithConnection }
}

async function send(response: ServerResponse, reply: Reply, fault: Fault, entry: LoggedRequest) {
  const { status = 200, headers, body = '', endsWithConnection } = reply
  entry.status = status
  const whole = typeof body === 'string' || body instanceof Uint8Array
  if (endsWithConnection) response.removeHeader('Transfer-Encoding')
  response.writeHead(status, {
    ...(whole && !endsWithConnection && { 'Content-Length': String(Buffer.byteLength(body)) }),
    ...headers,
  })
  if (entry.method === 'HEAD') {
    response.end()
    return
  }
  const limit = fault.stallAfter ?? fault.cutAfter ?? fault.emptyAfter ?? Number.POSITIVE_INFINITY
  for await (const chunk of whole ? [body] : body) {
    const bytes = typeof chunk === 'string' ? Buffer.from(chunk) : chunk
    for (const piece of fault.bytesPerSecond ? tenths(bytes, fault.bytesPerSecond) : [bytes]) {
      const part = piece.subarray(0, limit - entry.bytesSent)
      entry.bytesSent += part.length
      if (entry.bytesSent >= limit) {
        // Disconnects only after these bytes have been sent, so that the client receives exactly `cutAfter` bytes.
        response.write(part, () => fault.cutAfter !== undefined && response.destroy())
        if (fault.emptyAfter !== undefined) await sendEmptyPackets(response)
        return
      }
      if (!response.write(part)) await drained(response)
      if (fault.bytesPerSecond) await pause(100, response)
      if (response.destroyed) return
    }
  }
  response.end()
}

async function sendEmptyPackets(response: ServerResponse) {
  const packet = Buffer.alloc(188, 0xff)
  packet.writeUInt32BE(0x47_1f_ff_10)
  const packets = Buffer.concat(Array.from({ length: 50 }, () => packet))
  while (!response.destroyed) {
    response.write(packets)
    await pause(100, response)
  }
}

/** Splits the bytes into what may be sent in each tenth of a second. */
function* tenths(bytes: Uint8Array, bytesPerSecond: number): Generator<Uint8Array> {
  const size = Math.ceil(bytesPerSecond / 10)
  for (let at = 0; at < bytes.length; at += size) yield bytes.subarray(at, at + size)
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

function pause(ms: number, response: ServerResponse): Promise<void> {
  return new Promise(resolve => {
    const done = () => {
      clearTimeout(timer)
      response.off('close', done)
      resolve()
    }
    const timer = setTimeout(done, ms)
    response.on('close', done)
  })
}

async function textOf(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk)
  return Buffer.concat(chunks).toString()
}

export const jsonType = { 'Content-Type': 'application/json' }

export function json(value: unknown) {
  return { headers: jsonType, body: JSON.stringify(value) }
}

/** Joins many short strings into a few large ones, because each piece of a body costs a write. */
export function* inBlocks(texts: Iterable<string>): Generator<string> {
  let block = ''
  for (const text of texts) {
    block += text
    if (block.length < 65_536) continue
    yield block
    block = ''
  }
  if (block) yield block
}

import type { IncomingMessage, ServerResponse } from 'node:http'
import type { ByteRange, ByteSource } from './ByteSource'
import { parseRangeHeader } from './rangeHeader'

/** Answers a request with the whole source, or with the requested range. */
export async function sendBytes(request: IncomingMessage, response: ServerResponse, source: ByteSource) {
  const { size, type, hasNoRanges } = source
  const headers: Record<string, string | number> = { 'content-type': type }
  if (!hasNoRanges) headers['accept-ranges'] = 'bytes'
  const range = size === undefined || hasNoRanges ? undefined : parseRangeHeader(request.headers.range, size)
  if (range && (range.start >= size! || range.end < range.start)) {
    response.writeHead(416, { ...headers, 'content-range': `bytes */${size}` }).end()
    return
  }
  if (range) headers['content-range'] = `bytes ${range.start}-${range.end}/${size}`
  if (size !== undefined) headers['content-length'] = range ? range.end - range.start + 1 : size
  response.writeHead(range ? 206 : 200, headers)
  // Players can start preparing when they have the headers, while the first bytes are still on their way.
  response.flushHeaders()
  await write(response, source, range ?? { start: 0, end: size === undefined ? undefined : size - 1 })
}

/** Sends data as fast as the player takes it, and stops when the player disconnects. */
async function write(response: ServerResponse, source: ByteSource, range: ByteRange) {
  const gone = new AbortController()
  const leave = () => gone.abort()
  response.once('close', leave)
  try {
    for await (const piece of source.read(range, gone.signal)) {
      if (!response.write(piece)) await drained(response, gone.signal)
      if (gone.signal.aborted) return
    }
    response.end()
  } catch (error) {
    if (!gone.signal.aborted) throw error
  } finally {
    response.off('close', leave)
  }
}

function drained(response: ServerResponse, gone: AbortSignal): Promise<void> {
  return new Promise(resolve => {
    const done = () => {
      response.off('drain', done)
      gone.removeEventListener('abort', done)
      resolve()
    }
    response.once('drain', done)
    gone.addEventListener('abort', done)
    if (gone.aborted) done()
  })
}

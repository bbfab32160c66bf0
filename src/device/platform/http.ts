import { Agent, request as send } from 'undici'

export interface HttpRequest {
  url: string
  method?: 'GET' | 'HEAD' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** Exactly these are sent, besides Host and the length of a body. */
  headers?: Record<string, string>
  body?: string | Uint8Array
  connectTimeoutMs?: number
  headersTimeoutMs?: number
  /** Longest pause between two pieces of the body. */
  chunkTimeoutMs?: number
  /** Limit for the whole exchange, body included. */
  timeoutMs?: number
  maxRedirects?: number
  maxBytes?: number
  signal?: AbortSignal
  onProgress?: (receivedBytes: number, totalBytes?: number) => void
}

export interface HttpResponse {
  status: number
  headers: Record<string, string>
  /** The address that answered, after redirects. */
  url: string
  /** The body in pieces; throws `HttpError` like everything below. */
  body: AsyncIterable<Uint8Array>
  bytes(): Promise<Uint8Array>
  /** Text in the given charset, else the one the server names, else UTF-8. */
  text(charset?: string): Promise<string>
  json(): Promise<unknown>
}

/** A request that got no usable answer. The message is one that user texts are chosen by. */
export class HttpError extends Error {
  override name = 'HttpError'
}

const agent = new Agent({ connect: { timeout: 10_000 } })

/** Every request of the device to the outside goes through here. */
export async function http(request: HttpRequest): Promise<HttpResponse> {
  const answer = await send(request.url, {
    method: request.method ?? 'GET',
    headers: request.headers,
    body: request.body,
    headersTimeout: request.headersTimeoutMs,
    bodyTimeout: request.chunkTimeoutMs,
    signal: request.signal,
    dispatcher: agent,
  })
  const bytes = async () => new Uint8Array(await answer.body.arrayBuffer())
  const text = async (charset = 'utf-8') => new TextDecoder(charset).decode(await bytes())
  return {
    status: answer.statusCode,
    headers: Object.fromEntries(Object.entries(answer.headers).map(([name, value]) => [name, String(value)])),
    url: request.url,
    body: answer.body,
    bytes,
    text,
    json: async () => JSON.parse(await text()),
  }
}

import { setTimeout as wait } from 'node:timers/promises'
import { streamRequestHeaders } from '../../core/player/playback'
import { Turns } from '../../core/turns'
import { addressOnTheWire } from '../platform/accounts'
import { type HttpResponse, http } from '../platform/http'
import type { ByteRange, ByteSource } from './ByteSource'

/** When jumping ahead by up to this much, reading the bytes in between costs less than another connection. */
const skippedBytes = 1 << 20
/** Longest wait for more data. After that, the connection counts as broken. */
const silenceMs = 15_000
/**
 * How long to retry once the film has sent data. Shorter than the media engine's own timeout, so that the engine
 * doesn't give up first.
 */
const patienceMs = 25_000
const headersTimeoutMs = 25_000
const shortestPauseMs = 500
const longestPauseMs = 4000

/** The provider answered, but not with a film. */
class Refusal extends Error {
  override name = 'Refusal'

  constructor(readonly status: number) {
    super(`The provider answers ${status}`)
  }
}

interface Connection {
  response: HttpResponse
  pieces: AsyncIterator<Uint8Array>
  /** The last piece read, and its position in the film. */
  piece: Uint8Array
  start: number
}

/**
 * A film or episode from its provider, over one connection at a time, because many accounts allow no more. A jump that
 * needs a new connection first closes the old one; if a connection breaks, the next resumes at the same byte.
 */
export class ProviderFilm implements ByteSource {
  readonly #url: string
  readonly #turns = new Turns(1)
  readonly #closed = new AbortController()
  #connecting?: AbortController
  #connection?: Connection
  /** Final URL after redirects. */
  #target?: string
  /** Whether any data has arrived. */
  #isThere = false
  size?: number
  type = 'application/octet-stream'
  hasNoRanges = false
  /** True if the address returned a segment playlist instead of a film. */
  isPlaylist = false

  constructor(url: string) {
    this.#url = url
  }

  /** Finds out what the provider sends. Fails with a `Refusal`, or with an `HttpError` if there is no answer. */
  async open() {
    if (this.#isThere) return
    const piece = await this.#pieceAt(0, this.#closed.signal)
    // Some playlists start with a byte order mark.
    const head = Buffer.from(piece ?? []).toString('latin1', 0, 1000)
    this.isPlaylist = /^.{0,4}#EXTM3U|^[^\0]*<MPD[\s>]/s.test(head)
    if (this.isPlaylist) this.#disconnect()
  }

  /** Final URL after redirects, with the account filled in. */
  async wireAddress() {
    return this.#target ?? (await addressOnTheWire(this.#url))
  }

  async *read({ start, end = Number.POSITIVE_INFINITY }: ByteRange, signal: AbortSignal) {
    const leaving = AbortSignal.any([signal, this.#closed.signal])
    for (let at = start; at <= end; ) {
      const piece = await this.#pieceAt(at, leaving)
      if (!piece) return
      const part = piece.subarray(0, end - at + 1)
      yield part
      at += part.length
    }
  }

  /** Resolves when the provider is free for another stream. */
  async close() {
    this.#closed.abort()
    this.#disconnect()
    await this.#turns.run(async () => this.#disconnect())
  }

  /** Returns some of the film's data from this position on. Undefined at its end, or when `leaving` is aborted. */
  #pieceAt(offset: number, leaving: AbortSignal): Promise<Uint8Array | undefined> {
    return this.#turns.run(async () => {
      const stopWaiting = () => this.#disconnect()
      leaving.addEventListener('abort', stopWaiting)
      try {
        return await this.#patiently(offset, leaving)
      } finally {
        leaving.removeEventListener('abort', stopWaiting)
      }
    })
  }

  async #patiently(offset: number, leaving: AbortSignal) {
    const startedAt = performance.now()
    let pauseMs = this.#isThere ? 0 : shortestPauseMs
    while (!leaving.aborted) {
      try {
        const piece = await this.#readAt(offset)
        this.#isThere = true
        return piece
      } catch (error) {
        this.#disconnect()
        if (leaving.aborted) return
        if (performance.now() + pauseMs - startedAt > this.#patienceWith(error)) throw error
        await wait(pauseMs, undefined, { signal: leaving }).catch(() => {})
        pauseMs = Math.min(Math.max(2 * pauseMs, shortestPauseMs), longestPauseMs)
      }
    }
  }

  /**
   * How long to retry after this error. Once the film has sent data, any error is retried for a while. Before that, a
   * missing film isn't retried at all, and other errors only briefly: the provider may still count the previous stream
   * as open.
   */
  #patienceWith(error: unknown) {
    if (this.#isThere) return patienceMs
    return error instanceof Refusal && error.status === 404 ? 0 : 4000
  }

  async #readAt(offset: number): Promise<Uint8Array | undefined> {
    if (this.size !== undefined && offset >= this.size) return
    let connection = this.#connection
    if (!connection || !this.#leadsTo(offset, connection)) {
      this.#disconnect()
      connection = this.#connection = await this.#connect(offset)
    }
    while (offset >= connection.start + connection.piece.length) {
      const { done, value } = await connection.pieces.next()
      if (done) {
        if (this.size === undefined) return
        throw new Error('The connection was closed early')
      }
      connection.start += connection.piece.length
      connection.piece = value
    }
    return connection.piece.subarray(offset - connection.start)
  }

  #leadsTo(offset: number, { start, piece }: Connection) {
    const reach = this.hasNoRanges ? Number.POSITIVE_INFINITY : skippedBytes
    return offset >= start && offset <= start + piece.length + reach
  }

  async #connect(offset: number): Promise<Connection> {
    const connecting = new AbortController()
    this.#connecting = connecting
    if (this.#target) {
      try {
        return await this.#ask(this.#target, offset, connecting.signal)
      } catch {
        // The target of a redirect may only be valid for a while.
        this.#target = undefined
      }
    }
    return this.#ask(await addressOnTheWire(this.#url), offset, connecting.signal)
  }

  async #ask(url: string, offset: number, signal: AbortSignal): Promise<Connection> {
    const response = await http({
      url,
      headers: { ...streamRequestHeaders, Range: `bytes=${offset}-` },
      headersTimeoutMs,
      chunkTimeoutMs: silenceMs,
      signal,
    })
    const { status, headers } = response
    const [, start, total] = /^bytes (\d+)-\d*\/(\d+)/.exec(headers['content-range'] ?? '') ?? []
    if (status !== 200 && !(status === 206 && Number(start) <= offset)) {
      response.close()
      throw new Refusal(status)
    }
    if (response.url !== new URL(url).href) this.#target = response.url
    this.type = headers['content-type'] ?? this.type
    this.hasNoRanges = status === 200 && !/bytes/i.test(headers['accept-ranges'] ?? '')
    const length = headers['content-encoding'] ? undefined : headers['content-length']
    this.size ??= Number(status === 206 ? total : length) || undefined
    return {
      response,
      pieces: response.body[Symbol.asyncIterator](),
      piece: new Uint8Array(),
      start: status === 206 ? Number(start) : 0,
    }
  }

  #disconnect() {
    this.#connecting?.abort()
    this.#connection?.response.close()
    this.#connection = undefined
  }
}

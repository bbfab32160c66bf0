import type { IncomingMessage, ServerResponse } from 'node:http'
import { log } from '../../core/log'
import { addressOnTheWire } from './accounts'
import { type ArtworkFiles, artworkKey } from './artworkFiles'
import type { PictureFailure, PictureSource } from './pictureMaker'

/** How long to wait before requesting a picture again after a failure. */
const missingMs: Record<PictureFailure, number> = { broken: 10 * 60_000, cut: 30_000, unreachable: 30_000 }

/** After this many pictures in a row without an answer from their host, requests no longer wait for it. */
const failuresOfSilentHost = 3

interface Picture {
  content: Uint8Array
  fetchedAt: number
}

interface Loading {
  id: number
  /** Resolves to undefined if the picture couldn't be loaded. */
  picture: Promise<Picture | undefined>
  waiting: number
}

/**
 * Answers `/artwork?url=…&width=…` with the picture at that address, scaled down to the width. 404 means that the
 * picture couldn't be loaded, 503 that it is still loading: ask again a little later. DELETE empties this cache and the
 * browser's.
 */
export class Artwork {
  #files: ArtworkFiles
  #source: PictureSource
  /**
   * How long a request may wait for its picture. A browser opens at most six connections to us, and a server that
   * doesn't answer must not block one for long.
   */
  #longestHoldMs: number
  #loading = new Map<string, Loading>()
  #orders = 0
  /** When a failed picture or host may be requested again, by picture key or host. */
  #missingUntil = new Map<string, number>()
  #hostFailures = new Map<string, number>()

  constructor(files: ArtworkFiles, source: PictureSource, longestHoldMs = 2500) {
    this.#files = files
    this.#source = source
    this.#longestHoldMs = longestHoldMs
  }

  readonly answer = (request: IncomingMessage, response: ServerResponse) => {
    const answered = request.method === 'DELETE' ? this.#emptyBoth(response) : this.#answer(request, response)
    answered.catch(error => {
      log.error('[Artwork]', error)
      if (!response.headersSent) refuse(response, 404)
    })
  }

  async empty() {
    this.#missingUntil.clear()
    this.#hostFailures.clear()
    await this.#files.empty()
  }

  async #emptyBoth(response: ServerResponse) {
    await this.empty()
    response.writeHead(204, { 'clear-site-data': '"cache"' }).end()
  }

  async #answer(request: IncomingMessage, response: ServerResponse) {
    const query = new URL(request.url!, 'http://device').searchParams
    const address = query.get('url') ?? ''
    const width = Math.min(Math.max(Math.round(Number(query.get('width'))) || 560, 16), 3840)
    const key = artworkKey(address, width)
    const browserHas = Number(/"(\d+)"/.exec(request.headers['if-none-match'] ?? '')?.[1])

    const fetchedAt = await this.#files.find(key)
    const content = fetchedAt && fetchedAt !== browserHas ? await this.#files.read(key) : undefined
    if (content) send(response, { content, fetchedAt: fetchedAt! })
    // The browser's copy is still valid. It may be the only one, because the browser caches more pictures than we do.
    else if (fetchedAt === browserHas || (await this.#files.isFresh(browserHas)))
      sendUnchanged(response, browserHas)
    else return this.#sendNew(response, key, address, width)

    if (await this.#files.isFresh(fetchedAt ?? browserHas)) return
    // Fetches a stale picture again, unless another request has done so since this answer started.
    if ((await this.#files.find(key)) === fetchedAt) this.#load(key, address, width)
  }

  async #sendNew(response: ServerResponse, key: string, address: string, width: number) {
    const loading = this.#load(key, address, width)
    loading.waiting++
    // If all tiles that wait for this picture have scrolled away, cancels it.
    const leave = () => {
      if (--loading.waiting > 0) return
      this.#forget(key, loading)
      void this.#source.cancel(loading.id)
    }
    response.once('close', leave)
    const host = hostOf(address)
    const holdMs = this.#isSilent(host) ? 0 : this.#longestHoldMs
    const hold = setTimeout(() => {
      response.off('close', leave)
      refuse(response, 503)
      this.#noteSilence(host)
    }, holdMs)
    const picture = await loading.picture
    clearTimeout(hold)
    response.off('close', leave)
    if (response.headersSent || response.closed) return
    if (picture) send(response, picture)
    else refuse(response, 404)
  }

  /** Requests for the same picture share one download. */
  #load(key: string, address: string, width: number): Loading {
    const running = this.#loading.get(key)
    if (running) return running
    const id = ++this.#orders
    const loading = { id, picture: this.#fetch(id, key, address, width), waiting: 0 }
    this.#loading.set(key, loading)
    const forget = () => this.#forget(key, loading)
    loading.picture.then(forget, forget)
    return loading
  }

  #forget(key: string, loading: Loading) {
    if (this.#loading.get(key) === loading) this.#loading.delete(key)
  }

  async #fetch(id: number, key: string, address: string, width: number): Promise<Picture | undefined> {
    const host = hostOf(address)
    if (this.#isMissing(key) || this.#isMissing(host)) return
    const fetchedAt = Date.now()
    const order = { id, address: await addressOnTheWire(address), width, path: this.#files.path(key) }
    const made = await this.#source.make(order).catch(() => ({ failure: 'unreachable' }) as const)
    if ('failure' in made) {
      if (this.#loading.get(key)?.id === id) this.#noteMissing(key, host, made.failure)
      return
    }
    this.#hostFailures.delete(host)
    await this.#files.add(key, fetchedAt)
    return { content: made.content, fetchedAt }
  }

  #isMissing(keyOrHost: string) {
    return (this.#missingUntil.get(keyOrHost) ?? 0) > Date.now()
  }

  #noteMissing(key: string, host: string, failure: PictureFailure) {
    if (this.#missingUntil.size > 20_000) this.#missingUntil.clear()
    this.#missingUntil.set(key, Date.now() + missingMs[failure])
    // Only this counts against the whole host: a server that cuts one connection may still answer others.
    if (failure !== 'unreachable') return
    this.#noteSilence(host)
    if (this.#isSilent(host)) this.#missingUntil.set(host, Date.now() + missingMs.unreachable)
  }

  #noteSilence(host: string) {
    this.#hostFailures.set(host, (this.#hostFailures.get(host) ?? 0) + 1)
  }

  #isSilent(host: string) {
    return (this.#hostFailures.get(host) ?? 0) >= failuresOfSilentHost
  }
}

const hostOf = (address: string) => (URL.canParse(address) ? new URL(address).host : '')

function send(response: ServerResponse, { content, fetchedAt }: Picture) {
  const isJpeg = content[0] === 0xff
  response.writeHead(200, {
    ...cacheHeaders(fetchedAt),
    'content-type': isJpeg ? 'image/jpeg' : 'image/webp',
    'content-length': content.length,
    'x-content-type-options': 'nosniff',
  })
  response.end(content)
}

function sendUnchanged(response: ServerResponse, fetchedAt: number) {
  response.writeHead(304, cacheHeaders(fetchedAt)).end()
}

/**
 * For ten minutes, the browser shows its copy without asking us, so scrolling back is immediate. After that, it asks
 * whether the copy is still valid.
 */
function cacheHeaders(fetchedAt: number) {
  return { etag: `"${fetchedAt}"`, 'cache-control': 'private, max-age=600' }
}

function refuse(response: ServerResponse, status: 404 | 503) {
  response.writeHead(status, { 'cache-control': 'no-store' }).end()
}

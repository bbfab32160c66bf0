import type { IncomingMessage, ServerResponse } from 'node:http'
import { Turns } from '../../core/turns'
import { type ArtworkFiles, artworkKey } from './artworkFiles'
import { HttpError, http } from './http'
import { scaledPicture } from './scaledPicture'

/** How long a picture stays broken when its server gave something else, and when it gave nothing. */
const brokenMs = 10 * 60_000
const unreachableMs = 30_000

/** After so many failures in a row a host is left alone for a while. */
const failuresOfSilentHost = 3

interface Picture {
  content: Uint8Array
  fetchedAt: number
}

interface Loading {
  picture: Promise<Picture>
  control: AbortController
  waiting: number
}

/**
 * Answers `/artwork?url=…&width=…` with the picture at that address, scaled down to the width. 404 is a broken picture,
 * 503 one that is still on its way: asking again a little later will do.
 */
export class Artwork {
  #files: ArtworkFiles
  #loading = new Map<string, Loading>()
  /** Pictures by key, and hosts. */
  #brokenUntil = new Map<string, number>()
  #hostFailures = new Map<string, number>()
  /** Scaling shares its threads with all file access. */
  #scaling = new Turns(2)

  /** A browser opens at most six connections to us: none may be held long by a server that doesn't answer. */
  #longestHoldMs: number

  constructor(files: ArtworkFiles, longestHoldMs = 4000) {
    this.#files = files
    this.#longestHoldMs = longestHoldMs
  }

  readonly answer = (request: IncomingMessage, response: ServerResponse) => {
    this.#answer(request, response).catch(error => {
      if (response.headersSent || response.closed) return
      if (!(error instanceof HttpError)) console.error('[Artwork]', error)
      refuse(response, 404)
    })
  }

  async empty() {
    this.#brokenUntil.clear()
    this.#hostFailures.clear()
    await this.#files.empty()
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
    // The browser keeps more pictures than we do.
    else if (fetchedAt === browserHas || (await this.#files.isFresh(browserHas)))
      sendUnchanged(response, browserHas)
    else return this.#sendNew(response, key, address, width)

    const shown = fetchedAt ?? browserHas
    if (!(await this.#files.isFresh(shown))) this.#load(key, address, width)
  }

  async #sendNew(response: ServerResponse, key: string, address: string, width: number) {
    const loading = this.#load(key, address, width)
    loading.waiting++
    // Nobody waits for the pictures of tiles that scrolled away.
    const leave = () => {
      if (--loading.waiting > 0) return
      this.#forget(key, loading)
      loading.control.abort()
    }
    response.once('close', leave)
    const hold = setTimeout(() => {
      response.off('close', leave)
      refuse(response, 503)
    }, this.#longestHoldMs)
    try {
      const picture = await loading.picture
      if (!response.headersSent) send(response, picture)
    } finally {
      clearTimeout(hold)
      response.off('close', leave)
    }
  }

  /** One request serves everybody who asks for the same picture meanwhile. */
  #load(key: string, address: string, width: number): Loading {
    const running = this.#loading.get(key)
    if (running) return running
    const control = new AbortController()
    const loading = { picture: this.#fetch(key, address, width, control.signal), control, waiting: 0 }
    this.#loading.set(key, loading)
    const forget = () => this.#forget(key, loading)
    loading.picture.then(forget, forget)
    return loading
  }

  #forget(key: string, loading: Loading) {
    if (this.#loading.get(key) === loading) this.#loading.delete(key)
  }

  async #fetch(key: string, address: string, width: number, signal: AbortSignal): Promise<Picture> {
    const host = URL.canParse(address) ? new URL(address).host : ''
    if (this.#isBroken(key) || this.#isBroken(host)) throw new HttpError('answer', 'This picture is broken')
    const fetchedAt = Date.now()
    try {
      const source = await fetchSource(address, signal)
      this.#hostFailures.delete(host)
      const content = await this.#scaling.run(() => scaledPicture(source, width))
      await this.#files
        .keep(key, content, fetchedAt)
        .catch(error => console.error('[Artwork] not kept:', error))
      return { content, fetchedAt }
    } catch (error) {
      if (!signal.aborted) this.#noteFailure(key, host, error)
      throw error
    }
  }

  #isBroken(keyOrHost: string) {
    return (this.#brokenUntil.get(keyOrHost) ?? 0) > Date.now()
  }

  #noteFailure(key: string, host: string, error: unknown) {
    const isUnreachable = error instanceof HttpError && ['connection', 'timeout'].includes(error.kind)
    if (this.#brokenUntil.size > 20_000) this.#brokenUntil.clear()
    this.#brokenUntil.set(key, Date.now() + (isUnreachable ? unreachableMs : brokenMs))
    if (!isUnreachable) return
    const failures = (this.#hostFailures.get(host) ?? 0) + 1
    this.#hostFailures.set(host, failures)
    if (failures >= failuresOfSilentHost) this.#brokenUntil.set(host, Date.now() + unreachableMs)
  }
}

async function fetchSource(url: string, signal: AbortSignal): Promise<Uint8Array> {
  const answer = await http({
    url,
    // Some picture archives answer only those who say who they are.
    headers: { 'User-Agent': 'TelvaneQuor/1.0', Accept: 'image/*,*/*;q=0.5' },
    connectTimeoutMs: 6000,
    headersTimeoutMs: 15_000,
    chunkTimeoutMs: 10_000,
    timeoutMs: 40_000,
    maxBytes: 40_000_000,
    signal,
  })
  if (answer.status === 200) return answer.bytes()
  answer.close()
  throw new HttpError('answer', `HTTP ${answer.status}`)
}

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

/** Scrolling back shows a picture at once; later the browser asks whether its copy still counts. */
function cacheHeaders(fetchedAt: number) {
  return { etag: `"${fetchedAt}"`, 'cache-control': 'private, max-age=600' }
}

function refuse(response: ServerResponse, status: 404 | 503) {
  response.writeHead(status, { 'cache-control': 'no-store' }).end()
}

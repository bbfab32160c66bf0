import type { IncomingMessage, ServerResponse } from 'node:http'
import { type Clock, systemClock } from '../../core/clock'
import { isJsonObject } from '../../core/json'
import { localTime } from '../../core/time/localTime'
import { type LoopbackAnswer, LoopbackServer, sendError } from '../streams/LoopbackServer'
import { StreamTokens } from '../streams/StreamTokens'
import { sendBytes } from '../streams/sendBytes'
import { KeptFilm, mimeTypeOf, readManifest } from './KeptFilm'
import type { OfflineDownloadManager } from './OfflineDownloadManager'

const sessionMs = 15 * 60_000
const longestBody = 10_000

interface Session {
  assetId: string
  /** When the session ends if nobody has played it. */
  expiresAtMs: number
  /** True once a player has used the session, which is then valid until that player is closed. */
  isUsed: boolean
}

/** Serves kept films to players as if they came from the web. */
export class OfflineServer {
  readonly #downloads: OfflineDownloadManager
  readonly #clock: Clock
  readonly #sessions = new StreamTokens<Session>()
  #server?: Promise<LoopbackServer>

  constructor(downloads: OfflineDownloadManager, clock: Clock = systemClock) {
    this.#downloads = downloads
    this.#clock = clock
  }

  async openOfflineSession(assetId: string, lifeMs = sessionMs) {
    this.#server ??= LoopbackServer.start({ offline: this.#route })
    const { origin } = await this.#server
    await this.#downloads.initDownloads()
    if (this.#downloads.findDownloadById(assetId)?.status !== 'completed') {
      throw new Error('El asset offline no existe o no está completado.')
    }
    this.#endUnused()
    const session: Session = { assetId, expiresAtMs: this.#clock.now() + lifeMs, isUsed: false }
    const token = this.#sessions.issue(session)
    return {
      assetId,
      token,
      playUrl: `${origin}/offline/${assetId}/stream?token=${token}`,
      expiresAt: localTime(session.expiresAtMs),
    }
  }

  endSession(token: string) {
    this.#sessions.revoke(token)
  }

  async close() {
    await (await this.#server)?.close()
  }

  readonly #route: LoopbackAnswer = async ({ request, response, path, query }) => {
    const [first = '', second, ...more] = path
    if (request.method === 'POST' && first === 'session' && second === undefined) {
      return this.#answerSession(request, response)
    }
    const isGet = request.method === 'GET' && more.length === 0
    if (isGet && second === 'meta') return this.#answerMeta(response, first)
    if (isGet && second === 'stream') return this.#answerStream(request, response, first, query)
    sendError(response, 404, 'not_found')
  }

  async #answerSession(request: IncomingMessage, response: ServerResponse) {
    // Web pages in a browser can reach this port, too, but the browser says where their requests come from.
    const { origin, 'sec-fetch-site': site } = request.headers
    if (origin !== undefined || (site !== undefined && site !== 'none')) {
      return sendError(response, 403, 'forbidden')
    }
    const text = (await readText(request)).trim()
    const body: unknown = text ? JSON.parse(text) : {}
    if (!isJsonObject(body)) throw new Error('The body is not a JSON object')
    const assetId = String(body.assetId ?? '')
    if (!assetId) return sendError(response, 400, 'asset_id_required')
    sendJson(response, await this.openOfflineSession(assetId))
  }

  async #answerMeta(response: ServerResponse, assetId: string) {
    const asset = this.#downloads.findDownloadById(assetId)
    if (!asset) return sendError(response, 404, 'asset_not_found')
    const manifest = await readManifest(this.#downloads.folderOf(assetId))
    if (!manifest) return sendError(response, 410, 'manifest_missing')
    sendJson(response, {
      assetId,
      status: asset.status,
      contentLength: Number(manifest.totalBytesDownloaded ?? asset.downloadedBytes),
      mimeType: mimeTypeOf(manifest),
      canPlay: asset.status === 'completed',
    })
  }

  async #answerStream(
    request: IncomingMessage,
    response: ServerResponse,
    assetId: string,
    query: URLSearchParams,
  ) {
    const token = query.get('token')?.trim() || String(request.headers['x-offline-token'] ?? '').trim()
    this.#endUnused()
    const session = this.#sessions.subjectOf(token)
    if (session?.assetId !== assetId) return sendError(response, 401, 'invalid_session')
    session.isUsed = true
    const asset = this.#downloads.findDownloadById(assetId)
    if (!asset) return sendError(response, 404, 'asset_not_found')
    if (asset.status !== 'completed') return sendError(response, 410, 'asset_not_completed')
    const film = await KeptFilm.open(this.#downloads.folderOf(assetId))
    if (typeof film === 'string') return sendError(response, 410, film)
    await sendBytes(request, response, film)
  }

  #endUnused() {
    const now = this.#clock.now()
    for (const [token, { isUsed, expiresAtMs }] of this.#sessions.entries()) {
      if (!isUsed && expiresAtMs < now) this.endSession(token)
    }
  }
}

function sendJson(response: ServerResponse, body: object) {
  response.writeHead(200, { 'content-type': 'application/json; charset=utf-8' }).end(JSON.stringify(body))
}

async function readText(request: IncomingMessage): Promise<string> {
  let text = ''
  for await (const piece of request.setEncoding('utf8')) {
    text += piece
    if (text.length > longestBody) throw new Error('The body is too long')
  }
  return text
}

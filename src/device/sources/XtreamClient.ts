import { accountPlaceholders, serverOf } from '../../core/addresses/accounts'
import { type ImportedKind, textOf } from '../../core/catalog'
import { logImport } from '../../core/importLog'
import { fieldText, isJsonObject } from '../../core/json'
import { StateError } from '../../core/stateError'
import { HttpError, type HttpRequest, type HttpResponse, http } from '../platform/http'
import { textReader } from '../platform/textOfBytes'
import { describeNetworkError } from './describeNetworkError'

const listActions = { live: 'get_live_streams', movie: 'get_vod_streams', series: 'get_series' } as const
const categoryActions = {
  live: 'get_live_categories',
  movie: 'get_vod_categories',
  series: 'get_series_categories',
} as const

/** The groups of each kind as the account lists them; none where the list can't be had. */
export type XtreamCategories = Record<ImportedKind, unknown[]>

export interface XtreamClientOptions {
  providerId: number
  /** As the user typed it. */
  server: string
  signal?: AbortSignal
}

const listLimits = { headersTimeoutMs: 20_000, chunkTimeoutMs: 180_000, maxBytes: 2 ** 30 }
/** For answers that are read whole. */
const largestAnswerBytes = 2 ** 25

/** "http://host:8080/", the beginning of all addresses of an account. */
export function xtreamServerBase(server: string): string {
  return `${serverOf(server) ?? ''}/`
}

export function xtreamPlayerApiUrl(server: string): string {
  return `${xtreamServerBase(server)}player_api.php`
}

/**
 * Asks one account. Its user name and password stand as placeholders in every address, the HTTP layer fills them in:
 * nothing here, no log and no error text can give them away.
 */
export class XtreamClient {
  /** The beginning of all stream addresses. */
  readonly serverBase: string
  readonly #playerApi: string
  readonly #options: XtreamClientOptions

  constructor(options: XtreamClientOptions) {
    this.#options = options
    this.serverBase = xtreamServerBase(options.server)
    this.#playerApi = xtreamPlayerApiUrl(options.server)
  }

  get #authUrl(): string {
    const { user, password } = accountPlaceholders(this.#options.providerId)
    return `${this.#playerApi}?username=${user}&password=${password}`
  }

  #actionUrl(action: string): string {
    return `${this.#authUrl}&action=${action}`
  }

  /** Fails with a `StateError` whose message is for the user. */
  async authenticate(): Promise<void> {
    const answer = await this.#login()
    const info = isJsonObject(answer.user_info) ? answer.user_info : answer
    const auth = String(info.auth ?? '').trim()
    if (auth === '0' || auth.toLowerCase() === 'false') {
      throw new StateError('Credenciales incorrectas. Revisa usuario y contraseña.')
    }
  }

  async #login(): Promise<Record<string, unknown>> {
    let status: number
    let answer: unknown
    try {
      const response = await this.#get(this.#authUrl, { timeoutMs: 20_000, maxBytes: largestAnswerBytes })
      status = response.status
      const text = await response.text()
      logImport(
        `auth HTTP ${status} host=${new URL(this.#playerApi).host} body=${withoutAccount(text.slice(0, 200))}`,
      )
      if (status === 200) answer = JSON.parse(text)
    } catch (error) {
      throw new StateError(describeNetworkError(error), { cause: error })
    }
    if (status !== 200) {
      throw new StateError(`Error HTTP ${status} al autenticar. Comprueba la URL del servidor.`)
    }
    if (!isJsonObject(answer)) throw new StateError('Respuesta inesperada del servidor.')
    return answer
  }

  /** When the account ends, in milliseconds since 1970; null when the server doesn't tell. Never fails. */
  async fetchExpiry(): Promise<number | null> {
    try {
      const response = await this.#get(this.#authUrl, { timeoutMs: 8000, maxBytes: largestAnswerBytes })
      const answer = response.status < 300 ? await jsonOf(response) : response.close()
      const info = isJsonObject(answer) && isJsonObject(answer.user_info) ? answer.user_info : {}
      const seconds = fieldText(info.exp_date)
      return /^0*[1-9]\d{0,11}$/.test(seconds) ? Number(seconds) * 1000 : null
    } catch {
      return null
    }
  }

  /** Never fails. */
  async fetchAllCategories(): Promise<XtreamCategories> {
    const [live, movie, series] = await Promise.all([
      this.#categories('live'),
      this.#categories('movie'),
      this.#categories('series'),
    ])
    return { live, movie, series }
  }

  async #categories(kind: ImportedKind): Promise<unknown[]> {
    const action = categoryActions[kind]
    try {
      const response = await this.#get(this.#actionUrl(action), {
        timeoutMs: 30_000,
        maxBytes: largestAnswerBytes,
      })
      if (response.status === 200) return listIn(await jsonOf(response))
      response.close()
    } catch (error) {
      this.#options.signal?.throwIfAborted()
      logImport(`⚠️ ${action}: ${describeNetworkError(error)}`)
    }
    return []
  }

  /** A list while it arrives, as its body. Fails with an `HttpError` when there is none. */
  async openList(kind: ImportedKind, request: Partial<HttpRequest> = {}): Promise<HttpResponse> {
    const response = await this.#get(this.#actionUrl(listActions[kind]), { ...listLimits, ...request })
    if (response.status === 200) return response
    response.close()
    throw new HttpError('answer', `HTTP ${response.status}`)
  }

  #get(url: string, limits: Partial<HttpRequest>) {
    return http({ url, signal: this.#options.signal, ...limits })
  }
}

/** One odd character must not cost all the others. */
async function jsonOf(response: HttpResponse): Promise<unknown> {
  const textOf = textReader(response.headers['content-type'])
  return JSON.parse(textOf(Buffer.from(await response.bytes())))
}

/** Some servers send a list as an object whose fields are numbers. */
function listIn(answer: unknown): unknown[] {
  if (Array.isArray(answer)) return answer
  const isList = isJsonObject(answer) && Object.keys(answer).every(field => /^\d+$/.test(field))
  return isList ? Object.values(answer) : []
}

/** Without doubles, in the order of the alphabet. */
export function groupNamesOf(categories: unknown[]): string[] {
  const named = categories as ({ category_name?: unknown } | null)[]
  const names = new Set(named.map(category => textOf(category?.category_name ?? null).trim()))
  return [...names]
    .map(name => [name.toLowerCase(), name] as const)
    .sort(([a], [b]) => (a < b ? -1 : a > b ? 1 : 0))
    .map(([, name]) => name)
}

/** Servers repeat the account in their answer. */
function withoutAccount(snippet: string) {
  return snippet.replace(/("(?:username|password)"\s*:\s*)("(?:[^"\\]|\\.)*"?|[^,}\s]+)/g, '$1"***"')
}

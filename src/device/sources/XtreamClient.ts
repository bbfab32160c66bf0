import { accountPlaceholders, serverOf } from '../../core/addresses/accounts'
import type { ImportedKind } from '../../core/catalog'
import { logImport } from '../../core/importLog'
import { fieldText, isJsonObject, type JsonObject } from '../../core/json'
import { type AccountTrouble, ImportError } from '../../core/sources/importProblems'
import { type HttpRequest, type HttpResponse, http } from '../platform/http'
import { textOfAnswer } from '../platform/textOfBytes'
import { JsonObjectScanner } from './JsonObjectScanner'
import { webPageError } from './webPageError'

const listActions = { live: 'get_live_streams', movie: 'get_vod_streams', series: 'get_series' } as const
const categoryActions = {
  live: 'get_live_categories',
  movie: 'get_vod_categories',
  series: 'get_series_categories',
} as const

/** The groups of each kind as listed by the account; empty if they could not be loaded. */
export type XtreamCategories = Record<ImportedKind, unknown[]>

export interface XtreamClientOptions {
  providerId: number
  /** As the user typed it. */
  server: string
  signal?: AbortSignal
  /** Receives the file extensions that the account allows for channels. */
  keepFormats?(formats: unknown): Promise<void>
}

/**
 * Limits for an account's lists and for playlists. Some servers need a minute to put a long list together, and send
 * nothing until it is complete.
 */
export const listLimits = { headersTimeoutMs: 180_000, chunkTimeoutMs: 180_000, maxBytes: 2 ** 30 }
/** Limit for answers that are held in memory as a whole. */
const largestAnswerBytes = 2 ** 25

/** "http://host:8080/", the beginning of all addresses of an account. */
export function xtreamServerBase(server: string): string {
  return `${serverOf(server) ?? ''}/`
}

export function xtreamPlayerApiUrl(server: string): string {
  return `${xtreamServerBase(server)}player_api.php`
}

/**
 * Sends requests to one account. Its user name and password are placeholders in every address, and the HTTP layer fills
 * them in: nothing here, no log and no error message can reveal them.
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

  /**
   * Signs in. Returns "expired" or "disabled" if the server still accepts the login of such an account; null if there
   * is no problem.
   */
  async authenticate(): Promise<AccountTrouble | null> {
    const info = await this.#login(20_000)
    if (/^(0|false)$/i.test(fieldText(info.auth))) throw new ImportError('wrongAccount')
    const status = fieldText(info.status)
    if (/^(banned|disabled)$/i.test(status)) return 'disabled'
    return /^expired$/i.test(status) ? 'expired' : null
  }

  /**
   * When the account expires, in milliseconds since 1970; null if it doesn't, undefined if there was no valid answer.
   */
  async fetchExpiry(): Promise<number | null | undefined> {
    try {
      const seconds = fieldText((await this.#login(8000)).exp_date)
      return /^0*[1-9]\d{0,11}$/.test(seconds) ? Number(seconds) * 1000 : null
    } catch {
      return undefined
    }
  }

  async #login(timeoutMs: number): Promise<JsonObject> {
    const response = await this.#get(this.#authUrl, { timeoutMs, maxBytes: largestAnswerBytes })
    const { status } = response
    const text = await textOfAnswer(response)
    const host = new URL(this.#playerApi).host
    logImport(`auth HTTP ${status} host=${host} body=${withoutAccount(text.slice(0, 200))}`)
    const webPage = text.trimStart().startsWith('<') ? webPageError(this.#playerApi) : undefined
    if (status === 401 || status === 403)
      throw new ImportError('wrongAccount', `HTTP ${status}`, { cause: webPage })
    if (status !== 200) throw new ImportError('loginRefused', `HTTP ${status}`, { status })
    if (webPage) throw webPage
    const answer = parsedJson(text)
    if (!isJsonObject(answer)) throw new ImportError('oddAnswer')
    const info = isJsonObject(answer.user_info) ? answer.user_info : answer
    await this.#options.keepFormats?.(info.allowed_output_formats)
    return info
  }

  /**
   * Loads the groups of all kinds. Only fails if the import is cancelled: a kind whose groups can't be loaded has none.
   */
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
      if (response.status === 200) return recordsIn(await textOfAnswer(response))
      response.close()
    } catch (error) {
      this.#options.signal?.throwIfAborted()
      logImport(`⚠️ ${action}`, error)
    }
    return []
  }

  /**
   * Requests a list. Resolves as soon as the response begins; the list itself is still arriving and can be read from
   * its body.
   */
  async openList(kind: ImportedKind, request: Partial<HttpRequest> = {}): Promise<HttpResponse> {
    const response = await this.#get(this.#actionUrl(listActions[kind]), { ...listLimits, ...request })
    if (response.status === 200) return response
    response.close()
    throw new ImportError('listRefused', `HTTP ${response.status}`, { status: response.status })
  }

  #get(url: string, limits: Partial<HttpRequest>) {
    return http({ url, signal: this.#options.signal, ...limits })
  }
}

function parsedJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    // The parser's own message quotes the response, which may contain a user name and password.
    throw new ImportError('oddAnswer', 'The response is not JSON')
  }
}

/** The objects in a JSON list; none if the list broke off. */
function recordsIn(answer: string): unknown[] {
  const records: unknown[] = []
  const scanner = new JsonObjectScanner(record => records.push(record))
  scanner.push(Buffer.from(answer))
  return scanner.end() ? records : []
}

/** The names of the groups, without duplicates and in alphabetical order. */
export function groupNamesOf(categories: unknown[]): string[] {
  const named = categories as ({ category_name?: unknown } | null)[]
  const names = new Set(named.map(category => fieldText(category?.category_name)))
  return [...names]
    .map(name => [name.toLowerCase(), name] as const)
    .sort(([a], [b]) => (a < b ? -1 : a > b ? 1 : 0))
    .map(([, name]) => name)
}

/** Masks the user name and password, which servers repeat in their answers, before an answer is logged. */
function withoutAccount(snippet: string) {
  return snippet.replace(/("(?:username|password)"\s*:\s*)("(?:[^"\\]|\\.)*"?|[^,}\s]+)/g, '$1"***"')
}

import { tmdbDefaultRegion, tmdbLanguageTag } from '../../core/discovery/locale'
import { type TmdbImageUrl, tmdbImagesAt } from '../../core/discovery/tmdbItem'
import { isJsonObject, type JsonObject } from '../../core/json'
import { log } from '../../core/log'
import { http } from '../platform/http'

export interface MetadataSettings {
  apiBase: string
  imageBase: string
  /** Without a key, nothing is requested. */
  key?: string
}

export function metadataSettingsOf(environment: NodeJS.ProcessEnv): MetadataSettings {
  const {
    TELVANE_TMDB_API: api = 'https://api.themoviedb.org/3',
    TELVANE_TMDB_IMAGES: images = 'https://image.tmdb.org',
    TELVANE_TMDB_KEY: key,
  } = environment
  return { apiBase: withoutSlash(api), imageBase: withoutSlash(images), key: key?.trim() || undefined }
}

const withoutSlash = (address: string) => address.trim().replace(/\/+$/, '')

/**
 * There is no key, or the service responded with an error status. Not worth logging: it happens with every unknown
 * title.
 */
export class Unanswered extends Error {
  override name = 'Unanswered'

  constructor(readonly status?: number) {
    super(status ? `HTTP ${status}` : 'There is no key')
  }
}

/** Sends requests to the metadata service, and determines their language and country. */
export class TmdbClient {
  readonly language: string
  readonly region: string
  readonly imageUrl: TmdbImageUrl
  readonly #settings: MetadataSettings
  #isKeyRefused = false

  constructor(settings: MetadataSettings, deviceLocale: string) {
    this.#settings = settings
    this.language = tmdbLanguageTag(deviceLocale)
    this.region = tmdbDefaultRegion(deviceLocale)
    this.imageUrl = tmdbImagesAt(settings.imageBase)
  }

  get hasKey(): boolean {
    return this.#settings.key !== undefined
  }

  /**
   * Throws `Unanswered` if there is no key or the service responds with an error status. If there is no response or an
   * invalid one, throws another error, which is worth logging.
   */
  async get(path: string, parameters: Record<string, string> = {}, timeoutMs = 12_000): Promise<JsonObject> {
    const { apiBase, key } = this.#settings
    if (!key) throw new Unanswered()
    const query = Object.entries({ api_key: key, ...parameters }).map(
      ([name, value]) => `${name}=${encodeURIComponent(value)}`,
    )
    const response = await http({ url: `${apiBase}${path}?${query.join('&')}`, timeoutMs, maxBytes: 2 ** 24 })
    if (response.status !== 200) {
      response.close()
      if (response.status === 401 && !this.#isKeyRefused) {
        this.#isKeyRefused = true
        log.warn(
          'The Movie Database refuses the key in TELVANE_TMDB_KEY. Use the short “API key”, not the access token.',
        )
      }
      throw new Unanswered(response.status)
    }
    const answer = await response.json()
    if (!isJsonObject(answer)) throw new TypeError('The response is not an object')
    return answer
  }
}

/** Returns the answer, or `none` if the request fails. Logs the failure, unless it is `Unanswered`. */
export async function answerOr<Answer>(
  none: Answer,
  failure: string,
  ask: () => Promise<Answer>,
): Promise<Answer> {
  try {
    return await ask()
  } catch (error) {
    if (!(error instanceof Unanswered)) note(`${failure}: ${error}`)
    return none
  }
}

export function note(text: string, tag = 'TMDB_API') {
  log.debug(`[${tag}] ${text}`)
}

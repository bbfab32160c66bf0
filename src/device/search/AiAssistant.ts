import { randomUUID } from 'node:crypto'
import { serverTime } from '../../core/account/documents'
import { type Clock, SingleTimer, withTimeout } from '../../core/clock'
import { log } from '../../core/log'
import { searchTermsOf, searchTermsQuestion, searchTermsTimeoutMs } from '../../core/search/generativeModel'
import type { Cloud } from '../account/cloud'
import type { DataApi, FoundItems } from '../data/api'
import type { AiKeyStore } from './AiKeyStore'
import { AiRateLimiter } from './AiRateLimiter'
import type { AiSearchRequest, AiSearchResult } from './api'
import { askModel } from './askModel'
import { GeminiProxy } from './GeminiProxy'

export interface AiAssistantParts {
  /** A function, because the store may be reopened. */
  data: () => Pick<DataApi, 'searchItems'>
  aiKeys: AiKeyStore
  cloud: Pick<Cloud, 'call' | 'currentUser' | 'documents'>
  clock: Clock
}

const usualLimit = 20
const mostKept = 200
/** How long to wait after the model failed before asking it again. */
const usualRestSeconds = 60
/** Longest wait for the model if there are already results to show. */
const patienceMs = 3000

/**
 * Finds the items in the user's lists that a phrase refers to. Asks the model unless a name or group matches the whole
 * phrase.
 */
export class AiAssistant {
  readonly #parts: AiAssistantParts
  readonly #limiter: AiRateLimiter
  readonly #proxy: GeminiProxy
  readonly #rest: SingleTimer
  /** The model's answers by phrase. */
  #terms = new Map<string, readonly string[]>()
  #lastQuery = ''

  constructor(parts: AiAssistantParts) {
    this.#parts = parts
    this.#limiter = new AiRateLimiter(parts.clock)
    this.#proxy = new GeminiProxy(parts.cloud)
    this.#rest = new SingleTimer(parts.clock)
    parts.aiKeys.onChange(() => {
      this.#terms = new Map()
      this.#endRest()
    })
  }

  async searchCatalogWithAi({
    query,
    limit = usualLimit,
    ...wishes
  }: AiSearchRequest): Promise<AiSearchResult> {
    const search = (related?: readonly string[]) =>
      this.#parts.data().searchItems({ ...wishes, phrase: query, limit, related })
    void this.#recordAiHistory(query.trim())
    const named = await search()
    if (named.isAnswered) return resultOf(named)
    const hasFound = named.live.length + named.movie.length + named.series.length > 0
    const asked = this.#termsFor(query.trim().toLowerCase())
    const terms = hasFound
      ? await withTimeout(this.#parts.clock, patienceMs, asked).catch(() => [])
      : await asked
    return resultOf(terms.length ? await search(terms) : named)
  }

  /** Returns words related to the phrase. Returns none if the model can't be asked; that isn't cached. */
  async #termsFor(phrase: string): Promise<readonly string[]> {
    const known = this.#terms.get(phrase)
    if (known || !phrase || this.#rest.isRunning) return known ?? []
    // If the key changes before the answer arrives, this search still uses the answer, but later ones ask again.
    const kept = this.#terms
    const userKey = await this.#parts.aiKeys.getActiveGeminiKey()
    const terms = userKey
      ? await this.#expandSearchTermsWithGemini(phrase, userKey)
      : await this.#proxy.expandTermsViaProxy(phrase)
    if (!terms && kept === this.#terms) this.#letRest(usualRestSeconds)
    if (!terms?.length) return []
    kept.set(phrase, terms)
    if (kept.size > mostKept) kept.delete(kept.keys().next().value!)
    return terms
  }

  /**
   * Asks the model with the user's key. Returns no words if the limit of requests per minute is reached; undefined if
   * the model can't be reached or refuses.
   */
  async #expandSearchTermsWithGemini(phrase: string, key: string): Promise<string[] | undefined> {
    const waitSeconds = this.#limiter.tryAcquireAiRequestSlot()
    if (waitSeconds) {
      this.#letRest(waitSeconds)
      return []
    }
    try {
      return searchTermsOf(await askModel(key, searchTermsQuestion(phrase), searchTermsTimeoutMs))
    } catch (error) {
      log.debug(`[AiAssistant] no related words: ${error}`)
      return undefined
    }
  }

  /**
   * Stops asking the model for this long. In the meantime, searches use its cached answers and the built-in related
   * words.
   */
  #letRest(seconds: number) {
    this.#parts.aiKeys.setResting(true)
    this.#rest.start(seconds * 1000, () => this.#parts.aiKeys.setResting(false))
  }

  #endRest() {
    this.#rest.stop()
    this.#parts.aiKeys.setResting(false)
  }

  /** Adds the phrase to the account's search history, unless it repeats the last one. */
  async #recordAiHistory(query: string) {
    const { currentUser, documents } = this.#parts.cloud
    if (!currentUser || !query || query.toLowerCase() === this.#lastQuery) return
    this.#lastQuery = query.toLowerCase()
    const path = `users/${currentUser.uid}/ai_history/${randomUUID()}`
    // It doesn't matter if a phrase is missing from the account's history.
    await documents.write([{ path, set: { query, createdAt: serverTime } }]).catch(() => {})
  }
}

const resultOf = ({ live, movie, series }: FoundItems): AiSearchResult => ({ live, movies: movie, series })

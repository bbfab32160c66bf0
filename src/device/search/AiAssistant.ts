import { randomUUID } from 'node:crypto'
import { serverTime } from '../../core/account/documents'
import type { StreamItem, StreamType } from '../../core/catalog'
import type { Clock } from '../../core/clock'
import { log } from '../../core/log'
import { searchTermsOf, searchTermsQuestion, searchTermsTimeoutMs } from '../../core/search/generativeModel'
import { expandSearchTerms } from '../../core/titles/searchTerms'
import type { Cloud } from '../account/cloud'
import type { DataApi } from '../data/api'
import type { AiKeyStore } from './AiKeyStore'
import { AiRateLimiter } from './AiRateLimiter'
import type { AiSearchAnswer, AiSearchRequest } from './api'
import { askModel } from './askModel'
import { GeminiProxy } from './GeminiProxy'
import { dominantCountryPrefixes, scoreAndRankItems } from './ranking'

export interface AiAssistantParts {
  /** The store may be opened anew. */
  data: () => Pick<DataApi, 'queryItemsByTerms' | 'getCatalogEdition'>
  aiKeys: AiKeyStore
  cloud: Pick<Cloud, 'call' | 'currentUser' | 'documents'>
  clock: Clock
}

const usualLimit = 20
/** Each is looked for in all names. A long sentence has more words than anyone means. */
const mostTerms = 12
/** Phrases whose items stay in memory: up to a megabyte each. */
const mostKept = 40

interface Terms {
  terms: string[]
  /** The model should have been asked and couldn't be. */
  isMakeshift?: boolean
}

/** Of each kind what the terms have found, in no order yet. */
type Found = Record<'live' | 'movie' | 'series', StreamItem[]>

/** Finds in the user's lists what a phrase asks for, and remembers it until a list or the key changes. */
export class AiAssistant {
  readonly #parts: AiAssistantParts
  readonly #limiter: AiRateLimiter
  readonly #proxy: GeminiProxy
  #edition = ''
  #kept = new Map<string, Found>()

  constructor(parts: AiAssistantParts) {
    this.#parts = parts
    this.#limiter = new AiRateLimiter(parts.clock)
    this.#proxy = new GeminiProxy(parts.cloud)
    parts.aiKeys.onChange(() => this.#forget())
  }

  async searchCatalogWithAi(request: AiSearchRequest): Promise<AiSearchAnswer> {
    const { query, favoriteGroups = [], limit = usualLimit, languageCode } = request
    const found = await this.#find(query)
    if (typeof found === 'number') return { waitSeconds: found }
    const dominant = dominantCountryPrefixes(favoriteGroups)
    const prefixes = dominant.size || !languageCode ? dominant : new Set([languageCode.toLowerCase()])
    const best = (items: StreamItem[]) => scoreAndRankItems(items, { query, favoriteGroups, prefixes }, limit)
    return { result: { live: best(found.live), movies: best(found.movie), series: best(found.series) } }
  }

  /** A number: the seconds to wait. */
  async #find(query: string): Promise<Found | number> {
    const edition = await this.#parts.data().getCatalogEdition()
    if (edition !== this.#edition) this.#forget()
    this.#edition = edition
    // What is forgotten meanwhile takes this answer along.
    const kept = this.#kept
    const cacheKey = query.trim().toLowerCase()
    const known = kept.get(cacheKey)
    if (known) return known

    const userKey = await this.#parts.aiKeys.getActiveGeminiKey()
    const waitSeconds = userKey && this.#limiter.tryAcquireAiRequestSlot()
    if (waitSeconds) return waitSeconds
    const { terms, isMakeshift } = userKey
      ? await this.#expandSearchTermsWithGemini(query, userKey)
      : { terms: (await this.#proxy.expandTermsViaProxy(query)) ?? expandSearchTerms(query) }
    if (!terms.length) return { live: [], movie: [], series: [] }

    const itemsOf = (type: StreamType) =>
      this.#parts.data().queryItemsByTerms([...new Set(terms)].slice(0, mostTerms), type, query)
    const found = {
      live: await itemsOf('live'),
      movie: await itemsOf('movie'),
      series: await itemsOf('series'),
    }
    const isEmpty = Object.values(found).every(items => !items.length)
    if (!(isMakeshift && isEmpty)) {
      kept.set(cacheKey, found)
      if (kept.size > mostKept) kept.delete(kept.keys().next().value!)
    }
    void this.#recordAiHistory(query)
    return found
  }

  async #expandSearchTermsWithGemini(phrase: string, key: string): Promise<Terms> {
    try {
      const terms = searchTermsOf(await askModel(key, searchTermsQuestion(phrase), searchTermsTimeoutMs))
      if (terms.length) return { terms }
    } catch (error) {
      log.debug(`[AiAssistant] no related words: ${error}`)
    }
    return { terms: expandSearchTerms(phrase), isMakeshift: true }
  }

  async #recordAiHistory(query: string) {
    const { currentUser, documents } = this.#parts.cloud
    const asked = query.trim()
    if (!currentUser || !asked) return
    const path = `users/${currentUser.uid}/ai_history/${randomUUID()}`
    // Nobody misses a phrase that the account didn't learn of.
    await documents.write([{ path, set: { query: asked, createdAt: serverTime } }]).catch(() => {})
  }

  #forget() {
    this.#kept = new Map()
  }
}

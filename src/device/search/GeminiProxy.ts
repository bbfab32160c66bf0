import { isCloudError } from '../../core/account/cloudError'
import { log as programLog } from '../../core/log'
import type { Cloud } from '../account/cloud'

const timeoutMs = 12_000

const log = (text: string) => programLog.debug(`[GeminiProxy] ${text}`)

/** Asks the model through the cloud, for users without a key or with theirs switched off. */
export class GeminiProxy {
  readonly #cloud: Pick<Cloud, 'call'>
  /** Set when the cloud refuses further requests that day, and stays set until the player ends. */
  #dailyLimitReached = false

  constructor(cloud: Pick<Cloud, 'call'>) {
    this.#cloud = cloud
  }

  /** Returns related words, possibly none, or undefined if there is no usable answer. Never fails. */
  async expandTermsViaProxy(phrase: string): Promise<string[] | undefined> {
    if (this.#dailyLimitReached) return undefined
    try {
      const reply = await this.#cloud.call('geminiProxy', { phrase, mode: 'search' }, { timeoutMs })
      const { terms } = (reply ?? {}) as { terms?: unknown }
      if (!Array.isArray(terms)) return undefined
      if (!terms.every(term => typeof term === 'string')) throw new TypeError('a term is not a string')
      return terms
    } catch (error) {
      if (!isCloudError(error)) log(`GeminiProxy search error: ${error}`)
      else if (error.code === 'resource-exhausted') {
        this.#dailyLimitReached = true
        log('GeminiProxy: límite diario alcanzado')
      } else log(`GeminiProxy search error [${error.code}]: ${error.message}`)
      return undefined
    }
  }
}

import { makeAutoObservable } from 'mobx'
import { log } from '../../core/log'
import type { AiKeys, AiState } from '../../device/api'

/** How searches use the user's Gemini key: `resting` after a failure or too many requests, `paused` by the user. */
export type GeminiUse = 'active' | 'resting' | 'paused' | 'none'

/** What every screen with a search shows while Gemini is resting. */
export const restingTexts = { label: 'IA EN PAUSA', reason: 'Gemini descansa · se busca por nombre' }

/**
 * State of the user's Gemini key: whether there is one, and whether searches use it. The device reports every change to
 * all windows.
 */
export class AiStatus {
  hasValidKey = false
  /** Whether searches may use the key. Can be true without a key. */
  isExpansionEnabled = true
  private isResting = false
  readonly #keys: AiKeys

  constructor(keys: AiKeys) {
    this.#keys = keys
    makeAutoObservable(this)
    // The subscription is never cancelled, because it is needed as long as the window exists.
    keys.onAiStateChange(state => this.follow(state)).catch(error => log.warn('[AiStatus]', error))
  }

  /** True if searches may use the model with the user's key. Stays true while requests are suspended. */
  get isActive(): boolean {
    return this.hasValidKey && this.isExpansionEnabled
  }

  get use(): GeminiUse {
    if (!this.isActive) return this.hasValidKey ? 'paused' : 'none'
    return this.isResting ? 'resting' : 'active'
  }

  async setExpansionEnabled(isEnabled: boolean) {
    this.isExpansionEnabled = isEnabled
    await this.#keys.setGeminiExpansionEnabled(isEnabled)
  }

  private follow({ hasValidKey, isExpansionEnabled, isResting }: AiState) {
    this.hasValidKey = hasValidKey
    this.isExpansionEnabled = isExpansionEnabled
    this.isResting = isResting
  }
}

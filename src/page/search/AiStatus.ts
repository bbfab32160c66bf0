import { makeAutoObservable } from 'mobx'
import { log } from '../../core/log'
import type { AiKeys, AiState } from '../../device/api'

/** Whether there is a key for the model and whether searches use it, as the device tells every window. */
export class AiStatus {
  hasValidKey = false
  /** The switch, which may be on without a key. */
  isExpansionEnabled = true
  readonly #keys: AiKeys

  constructor(keys: AiKeys) {
    this.#keys = keys
    makeAutoObservable(this)
    // The line lives as long as the window.
    keys.onAiStateChange(state => this.follow(state)).catch(error => log.warn('[AiStatus]', error))
  }

  /** Searches ask the model with the user's key. */
  get isActive(): boolean {
    return this.hasValidKey && this.isExpansionEnabled
  }

  async setExpansionEnabled(isEnabled: boolean) {
    this.follow({ hasValidKey: this.hasValidKey, isExpansionEnabled: isEnabled })
    await this.#keys.setGeminiExpansionEnabled(isEnabled)
  }

  private follow({ hasValidKey, isExpansionEnabled }: AiState) {
    this.hasValidKey = hasValidKey
    this.isExpansionEnabled = isExpansionEnabled
  }
}

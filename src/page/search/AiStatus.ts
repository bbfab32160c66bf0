import { makeAutoObservable } from 'mobx'
import { log } from '../../core/log'
import type { AiKeys, AiState } from '../../device/api'

/** Whether there is a key for the model and whether searches use it, as reported by the device to every window. */
export class AiStatus {
  hasValidKey = false
  /** The switch, which may be on without a key. */
  isExpansionEnabled = true
  /** True while requests to the model are suspended. */
  isResting = false
  readonly #keys: AiKeys

  constructor(keys: AiKeys) {
    this.#keys = keys
    makeAutoObservable(this)
    // Never cancelled, because it is needed as long as the window exists.
    keys.onAiStateChange(state => this.follow(state)).catch(error => log.warn('[AiStatus]', error))
  }

  /** True if searches ask the model, with the user's key. */
  get isActive(): boolean {
    return this.hasValidKey && this.isExpansionEnabled
  }

  async setExpansionEnabled(isEnabled: boolean) {
    this.isExpansionEnabled = isEnabled
    await this.#keys.setGeminiExpansionEnabled(isEnabled)
  }

  private follow({ hasValidKey, isExpansionEnabled, isResting }: AiState) {
    this.hasValidKey = hasValidKey
    this.isExpansionEnabled = isExpansionEnabled
    this.isResting = isResting && isExpansionEnabled
  }
}

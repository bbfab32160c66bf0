import { flagPreference } from '../../core/preferences'
import { GeminiKeyFormatError, isValidGeminiKeyFormat } from '../../core/search/geminiKey'
import type { StoredPreferences } from '../platform/preferences'
import { Listeners, relay } from '../platform/remote'
import type { Secrets } from '../platform/secrets'
import type { AiKeys, AiState } from './api'

const keyEntry = 'userApiKey'
/** The account that was signed in when the key was saved. */
const ownerEntry = 'userApiKeyOwner'
const expansionPreference = 'ia_gemini_expansion_enabled_v1'

/** Keeps the user's key for the model in the secure store. A preference says whether the key is switched on. */
export class AiKeyStore implements AiKeys {
  readonly #secrets: Secrets
  readonly #preferences: StoredPreferences
  readonly #account: () => { uid: string } | null
  readonly #changes = new Listeners<void>()
  readonly #rests = new Listeners<void>()
  #isResting = false

  constructor(
    secrets: Secrets,
    preferences: StoredPreferences,
    account: () => { uid: string } | null = () => null,
  ) {
    this.#secrets = secrets
    this.#preferences = preferences
    this.#account = account
    preferences.changes.add(({ key }) => {
      if (key === expansionPreference) this.#changes.emit()
    })
  }

  /** The key for requests to the model; undefined while it is switched off. */
  async getActiveGeminiKey(): Promise<string | undefined> {
    return this.isGeminiExpansionEnabled() ? this.getSavedGeminiKey() : undefined
  }

  /** The stored key if it is valid, even while it is switched off. */
  async getSavedGeminiKey(): Promise<string | undefined> {
    const key = (await this.#secrets.read(keyEntry))?.trim()
    return isValidGeminiKeyFormat(key) ? key : undefined
  }

  isGeminiExpansionEnabled(): boolean {
    return flagPreference(this.#preferences, expansionPreference) ?? true
  }

  setGeminiExpansionEnabled(isEnabled: boolean) {
    return this.#preferences.set(expansionPreference, isEnabled)
  }

  async saveUserGeminiKey(key: string) {
    if (key !== key.trim() || !isValidGeminiKeyFormat(key)) throw new GeminiKeyFormatError()
    await this.#secrets.write(ownerEntry, this.#account()?.uid ?? '')
    await this.#secrets.write(keyEntry, key)
    this.#changes.emit()
  }

  /** Removes the key unless another account saved it. Call when an account has been deleted. */
  async removeKeyOf(uid: string) {
    const owner = await this.#secrets.read(ownerEntry)
    if (!owner || owner === uid) await this.removeUserGeminiKey()
  }

  async removeUserGeminiKey() {
    await this.#secrets.remove(keyEntry)
    this.#changes.emit()
  }

  async isNewGeminiKey(text: string) {
    return isValidGeminiKeyFormat(text) && text.trim() !== (await this.getSavedGeminiKey())
  }

  async onAiStateChange(listener: (state: AiState) => void) {
    return relay(listener, tell => {
      const tellState = async () => tell(await this.#state())
      void tellState()
      const lines = [this.onChange(tellState), this.#rests.add(tellState)]
      return {
        [Symbol.dispose]() {
          for (const line of lines) line[Symbol.dispose]()
        },
      }
    })
  }

  /** Tells screens whether searches have paused their requests to the model. */
  setResting(isResting: boolean) {
    if (isResting === this.#isResting) return
    this.#isResting = isResting
    this.#rests.emit()
  }

  /** Calls the listener after each change of the key or its switch. */
  onChange(listener: () => void): Disposable {
    return this.#changes.add(listener)
  }

  async #state(): Promise<AiState> {
    const hasValidKey = (await this.getSavedGeminiKey()) !== undefined
    return { hasValidKey, isExpansionEnabled: this.isGeminiExpansionEnabled(), isResting: this.#isResting }
  }
}

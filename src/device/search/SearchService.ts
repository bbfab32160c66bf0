import { RpcTarget } from 'capnweb'
import { type Clock, systemClock } from '../../core/clock'
import type { DataApi } from '../data/api'
import { AiAssistant, type AiAssistantParts } from './AiAssistant'
import type { AiKeyStore } from './AiKeyStore'
import type { AiSearchRequest, AiState, FavoriteGroupRequest, SearchApi } from './api'
import { sampleFavoriteGroupTitles } from './favoriteGroupSample'

interface Parts extends Omit<AiAssistantParts, 'clock' | 'data'> {
  data: () => DataApi
  clock?: Clock
}

/** What the page may ask of the search. */
export class SearchService extends RpcTarget implements SearchApi {
  readonly #data: () => DataApi
  readonly #aiKeys: AiKeyStore
  readonly #assistant: AiAssistant

  constructor({ clock = systemClock, ...parts }: Parts) {
    super()
    this.#data = parts.data
    this.#aiKeys = parts.aiKeys
    this.#assistant = new AiAssistant({ ...parts, clock })
  }

  searchCatalogueWithAi(request: AiSearchRequest) {
    return this.#assistant.searchCatalogueWithAi({ ...request, query: String(request.query) })
  }

  sampleFavoriteGroupTitles(request: FavoriteGroupRequest) {
    return sampleFavoriteGroupTitles(this.#data(), request)
  }

  onAiStateChange(listener: (state: AiState) => void) {
    return this.#aiKeys.onAiStateChange(listener)
  }

  setGeminiExpansionEnabled(isEnabled: boolean) {
    return this.#aiKeys.setGeminiExpansionEnabled(isEnabled === true)
  }

  saveUserGeminiKey(key: string) {
    return this.#aiKeys.saveUserGeminiKey(String(key))
  }

  removeUserGeminiKey() {
    return this.#aiKeys.removeUserGeminiKey()
  }

  isNewGeminiKey(text: string) {
    return this.#aiKeys.isNewGeminiKey(String(text))
  }
}

import { RpcTarget } from 'capnweb'
import type { AiKeyStore } from './AiKeyStore'
import type {
  AiSearchAnswer,
  AiSearchRequest,
  AiState,
  FavoriteGroupRequest,
  FavoriteGroupSample,
  SearchApi,
} from './api'

/** What the page may ask of the search. */
export class SearchService extends RpcTarget implements SearchApi {
  readonly #aiKeys: AiKeyStore

  constructor(aiKeys: AiKeyStore) {
    super()
    this.#aiKeys = aiKeys
  }

  async searchCatalogueWithAi(_request: AiSearchRequest): Promise<AiSearchAnswer> {
    return { result: { live: [], movies: [], series: [] } }
  }

  async sampleFavoriteGroupTitles(_request: FavoriteGroupRequest): Promise<FavoriteGroupSample> {
    return { movies: [], series: [] }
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

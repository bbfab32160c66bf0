/*
 * Exposes the device's search functions to the page over RPC, as one object. Each call is passed
 * to the assistant, the mood classifier, the key store or a plain function, and the constructor
 * wires these together. Types aren't checked when a call arrives from the page, so several methods
 * coerce their arguments first. The classifier and `stop` share one store of moods, which `stop`
 * flushes to disk.
 */
import { join } from 'node:path'
import { RpcTarget } from 'capnweb'
import { type Clock, systemClock } from '../../core/clock'
import type { DataApi } from '../data/api'
import { KeptExtras } from '../data/KeptExtras'
import { AiAssistant, type AiAssistantParts } from './AiAssistant'
import type { AiKeyStore } from './AiKeyStore'
import type { AiSearchRequest, AiState, FavoriteGroupRequest, MoodProgress, SearchApi } from './api'
import { sampleFavoriteGroupTitles } from './favoriteGroupSample'
import { MoodClassifier } from './MoodClassifier'
import { writeDown } from './writeDown'

interface Parts extends Omit<AiAssistantParts, 'clock' | 'data'> {
  data: () => DataApi
  /** Where moods are stored between runs. */
  folder: string
  clock?: Clock
}

/** The search functions available to the page. */
export class SearchService extends RpcTarget implements SearchApi {
  readonly #data: () => DataApi
  readonly #aiKeys: AiKeyStore
  readonly #assistant: AiAssistant
  readonly #moods: KeptExtras
  readonly #classifier: MoodClassifier

  constructor({ clock = systemClock, folder, ...parts }: Parts) {
    super()
    this.#data = parts.data
    this.#aiKeys = parts.aiKeys
    // The destructuring took `clock` out of `parts`, so it is passed separately, with the default
    // filled in.
    this.#assistant = new AiAssistant({ ...parts, clock })
    this.#moods = new KeptExtras(join(folder, 'moods.json'), clock)
    this.#classifier = new MoodClassifier({ ...parts, moods: this.#moods })
  }

  searchCatalogWithAi(request: AiSearchRequest) {
    return this.#assistant.searchCatalogWithAi({ ...request, query: String(request.query) })
  }

  sampleFavoriteGroupTitles(request: FavoriteGroupRequest) {
    // Calls the imported function of the same name, not this method. `#data` is called anew for
    // each request.
    return sampleFavoriteGroupTitles(this.#data(), request)
  }

  classifyCatalogMoods(onProgress: MoodProgress) {
    return this.#classifier.classifyCatalogMoods(onProgress)
  }

  writeDown(sound: Uint8Array, mimeType: string, language: string) {
    return writeDown(this.#aiKeys, sound, mimeType, language)
  }

  onAiStateChange(listener: (state: AiState) => void) {
    return this.#aiKeys.onAiStateChange(listener)
  }

  setGeminiExpansionEnabled(isEnabled: boolean) {
    // Only a real `true` switches the key on; 1 or 'true' switches it off.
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
  /** Resolves when everything is on disk. */
  stop(): Promise<void> {
    return this.#moods.flush()
  }
}

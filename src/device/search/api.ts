import type { StreamItem } from '../../core/catalog'
import type { ItemQuery } from '../data/api'

/** Searches the user's lists, with the help of a generative model if there is access to one. */
export interface SearchApi extends CatalogSearch, SearchSuggestions, FilmMoods, SpokenWords, AiKeys {}

export interface SpokenWords {
  /** Transcribes a recording of a few seconds, using the model with the user's key. */
  writeDown(sound: Uint8Array, mimeType: string, language: string): Promise<string>
}

export interface CatalogSearch {
  /**
   * Finds items for a phrase in the user's lists. Unless a name or group matches the whole phrase, also searches for
   * related words: built-in ones, and those that a model suggests. The model is asked with the user's key if there is
   * one and it is switched on, otherwise through the cloud. After a failure, or too many requests in a minute, it isn't
   * asked for a while (`isResting`). The search itself only fails if the store does.
   */
  searchCatalogWithAi(request: AiSearchRequest): Promise<AiSearchResult>
}

export interface AiSearchRequest extends Omit<ItemQuery, 'phrase' | 'related' | 'limit'> {
  /** As typed or said. */
  query: string
  /** Maximum number of items of each kind, 20 by default. */
  limit?: number
}

/** Best matches first. */
export interface AiSearchResult {
  live: StreamItem[]
  movies: StreamItem[]
  series: StreamItem[]
}

export interface SearchSuggestions {
  /**
   * Returns films and series from the user's favourite groups, each in random order. The same request returns the same
   * titles until the list changes.
   */
  sampleFavoriteGroupTitles(request: FavoriteGroupRequest): Promise<FavoriteGroupSample>
}

export interface FavoriteGroupRequest {
  providerId: number
  movieGroups: string[]
  seriesGroups: string[]
  /** Maximum number of titles of each kind. */
  limit: number
  /** Any integer; a different one gives different titles. */
  seed: number
}

export interface FavoriteGroupSample {
  movies: StreamItem[]
  series: StreamItem[]
}

export interface FilmMoods {
  /**
   * Takes up to 200 films, favourites and the newest first, and assigns moods to those that have none. If a mood is
   * missing and there is no key, fails with an error that `isMoodClassifierKeyMissing` recognises. Does nothing while
   * the key is switched off, and stops when its window closes.
   */
  classifyCatalogMoods(onProgress: MoodProgress): Promise<MoodClassificationResult>
}

/** Called with the number of films already classified, and the number to classify. */
export type MoodProgress = (done: number, total: number) => unknown

/** If neither `classified` nor `upToDate` is set, the key is switched off or the first request to the model failed. */
export interface MoodClassificationResult {
  classified: boolean
  /** All films already had a mood. */
  upToDate: boolean
  processedCount: number
  totalCount: number
}

/**
 * The user's own key for the model. Windows never get the key back, only its `AiState`, which screens read from the
 * page's `AiStatus`.
 */
export interface AiKeys {
  /** Calls the listener with the current state and after each change, whoever made it. */
  onAiStateChange(listener: (state: AiState) => void): Promise<Disposable>
  /** Switches the key on or off. The key itself is kept. */
  setGeminiExpansionEnabled(isEnabled: boolean): Promise<void>
  /**
   * Stores a new key, but doesn't switch it on or off. If the key's format is wrong, fails with an error that
   * `isGeminiKeyFormatError` recognises and whose message is for the user.
   */
  saveUserGeminiKey(key: string): Promise<void>
  removeUserGeminiKey(): Promise<void>
  /** Whether a string, for example from the clipboard, is a valid key other than the stored one. */
  isNewGeminiKey(text: string): Promise<boolean>
}

export interface AiState {
  hasValidKey: boolean
  /** The user's setting. On by default, even if no key is stored. */
  isExpansionEnabled: boolean
  /**
   * True while searches don't ask the model, because it failed or the limit of requests was reached. Searches still
   * match names, groups and built-in related words.
   */
  isResting: boolean
}

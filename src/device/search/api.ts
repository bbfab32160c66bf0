import type { StreamItem } from '../../core/catalog'
import type { ItemQuery } from '../data/api'

/** Finds what people mean in their own lists, if they wish with a generative model and a key of their own. */
export interface SearchApi extends CatalogSearch, SearchSuggestions, FilmMoods, SpokenWords, AiKeys {}

export interface SpokenWords {
  /** What was said in a recording of some seconds, written down by the model with the user's key. */
  writeDown(sound: Uint8Array, mimeType: string, language: string): Promise<string>
}

export interface CatalogSearch {
  /**
   * What a phrase means in all lists. Names and groups answer by themselves; only if they don't, a model is asked for
   * words that lead there: with the user's key when there is one and it is switched on. When it can't be asked, related
   * words answer, and the key rests (`AiState`). Fails only when the store does.
   */
  searchCatalogWithAi(request: AiSearchRequest): Promise<AiSearchResult>
}

export interface AiSearchRequest extends Omit<ItemQuery, 'phrase' | 'related' | 'limit'> {
  /** As typed or said. */
  query: string
  /** Most items of each kind; 20 by default. */
  limit?: number
}

/** Of each kind the best first. */
export interface AiSearchResult {
  live: StreamItem[]
  movies: StreamItem[]
  series: StreamItem[]
}

export interface SearchSuggestions {
  /**
   * Films and series out of the user's favourite groups, mixed. The same request gives the same titles until the list
   * changes.
   */
  sampleFavoriteGroupTitles(request: FavoriteGroupRequest): Promise<FavoriteGroupSample>
}

export interface FavoriteGroupRequest {
  providerId: number
  movieGroups: string[]
  seriesGroups: string[]
  /** Most titles of each kind. */
  limit: number
  /** Any whole number: another one gives other titles. */
  seed: number
}

export interface FavoriteGroupSample {
  movies: StreamItem[]
  series: StreamItem[]
}

export interface FilmMoods {
  /**
   * Gives up to 200 films a mood, the favourites and the newest first, and leaves out those that have one. Fails with an
   * error that `isMoodClassifierKeyMissing` knows. Does nothing while the key is paused, and ends with its window.
   */
  classifyCatalogMoods(onProgress: MoodProgress): Promise<MoodClassificationResult>
}

/** How many films were asked about, of how many. */
export type MoodProgress = (done: number, total: number) => unknown

/** Neither `classified` nor `upToDate`: the key is paused, or the model refuses. */
export interface MoodClassificationResult {
  classified: boolean
  /** No film was without a mood. */
  upToDate: boolean
  processedCount: number
  totalCount: number
}

/** The user's own key for the model. It never comes back to a window; screens read the page's `AiStatus`. */
export interface AiKeys {
  /** Tells the present state first and then each change, whoever made it. */
  onAiStateChange(listener: (state: AiState) => void): Promise<Disposable>
  /** Whether searches use the key. The key itself stays. */
  setGeminiExpansionEnabled(isEnabled: boolean): Promise<void>
  /** Fails with an error that `isGeminiKeyFormatError` knows, its message is for the user. The switch stays as it is. */
  saveUserGeminiKey(key: string): Promise<void>
  removeUserGeminiKey(): Promise<void>
  /** Whether a text, say from the clipboard, is a valid key other than the stored one. */
  isNewGeminiKey(text: string): Promise<boolean>
}

export interface AiState {
  hasValidKey: boolean
  /** The switch, which may be on without a key. */
  isExpansionEnabled: boolean
  /** The model can't be asked for a while; names answer until then. */
  isResting: boolean
}

import type { StreamItem } from '../../core/catalog'

/** Finds what people mean in their own lists, if they wish with a generative model and a key of their own. */
export interface SearchApi extends CatalogSearch, SearchSuggestions, FilmMoods, AiKeys {}

export interface CatalogSearch {
  /**
   * Widens the words into search terms and looks through the names of all lists. Uses the user's key when there is one
   * and it is switched on: then only three new searches a minute are let through. The same words again cost nothing
   * until a list or the key changes. Fails only when the store does.
   */
  searchCatalogWithAi(request: AiSearchRequest): Promise<AiSearchAnswer>
}

export interface AiSearchRequest {
  /** As typed or said. */
  query: string
  /** Names of the groups whose items come first. */
  favoriteGroups?: string[]
  /** Without favourite groups, items of groups with this language come first: "es". */
  languageCode?: string
  /** Most items of each kind; 20 by default. */
  limit?: number
}

/** Either what was found, or how long to wait before the next search with the key. */
export type AiSearchAnswer =
  { result: AiSearchResult; waitSeconds?: undefined } | { result?: undefined; waitSeconds: number }

/** Of each kind the best first. */
export interface AiSearchResult {
  live: StreamItem[]
  movies: StreamItem[]
  series: StreamItem[]
}

export interface SearchSuggestions {
  /** Films and series out of the user's favourite groups, mixed. The same request gives the same titles until the list changes. */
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

/** Neither `classified` nor `upToDate`: the key is paused. */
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
}

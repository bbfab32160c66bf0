import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { TitleKind } from '../../../core/catalog'
import { type Clock, systemClock } from '../../../core/clock'
import { type Genre, genres } from '../../../core/discovery/genres'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import { isMoodClassifierKeyMissing } from '../../../core/moods'
import type { AiSearchResult, SearchApi } from '../../../device/api'
import { type GenreLists, GenreShelves } from '../../discovery/genres/GenreShelves'
import type { GenreTitles } from '../../discovery/genres/GenreTitles'
import { FocusNode } from '../../ui/focus'
import { replaceSnackBar } from '../../ui/routes'
import { SpokenPhrase, type Voice } from '../../ui/voice/SpokenPhrase'
import { voiceSearch } from '../../ui/voice/VoiceSearchService'
import { SearchRun } from '../SearchRun'

/** What the panel (tablets in landscape) shows: the search in the user's lists, or titles by genre. */
export type SearchPanelMode = 'buscar' | 'descubrir'

/**
 * What the column (phones, and tablets in portrait) shows: titles of a genre, or search results. `voice` includes typed
 * searches.
 */
export type ExploreMode = 'genre' | 'voice'

interface Parts {
  lists: GenreLists
  search: Pick<SearchApi, 'searchCatalogWithAi' | 'classifyCatalogMoods'>
  region: string
  voice?: Voice
  clock?: Clock
}

export type ResultKind = keyof AiSearchResult

let wasToldOfMissingKey = false

/**
 * State of the section "DESCUBRIR" on phones and tablets. The column and the panel share it, so that rotating a device
 * loses nothing.
 */
export class ExploreState {
  kind: TitleKind = 'movie'
  /** What the column shows. Unlike the panel, the column only switches to a search once that has ended. */
  mode: ExploreMode = 'genre'
  /** True if a genre has been chosen. The panel then hides the others. */
  isGenreChosen = false
  /** Kinds of results that are collapsed to their heading in the panel. */
  foldedColumns: ReadonlySet<ResultKind> = new Set()
  /** The text in the search field. */
  text = ''
  /** The query that `result` belongs to. */
  query = ''
  result: AiSearchResult | undefined
  /** The spoken phrase, while the search for it is running. */
  heard: string | undefined
  /** Progress of assigning moods to films, while that is running. */
  moods: { done: number; total: number } | undefined
  readonly spoken: SpokenPhrase
  readonly searchField = new FocusNode('explore_search')
  /** The genre chosen last. The current list may not have it. */
  private chosenGenre = genres[0]!
  private chosenPanel: SearchPanelMode = 'buscar'
  readonly #shelves: GenreShelves
  readonly #searches: SearchRun
  readonly #stopFollowing: () => void
  readonly #parts: Parts
  readonly #voice: Voice
  readonly #captures = new Latest()

  constructor(parts: Parts) {
    this.#parts = parts
    this.#voice = parts.voice ?? voiceSearch
    this.spoken = new SpokenPhrase(this.#voice)
    this.#searches = new SearchRun(parts.search, parts.clock ?? systemClock)
    this.#shelves = new GenreShelves(parts.lists, () => parts.region)
    makeAutoObservable<this, 'chosenGenre'>(
      this,
      {
        chosenGenre: observableRef,
        result: observableRef,
        foldedColumns: observableRef,
        spoken: false,
        searchField: false,
      },
      { autoBind: true },
    )
    this.#stopFollowing = this.#shelves.follow()
  }

  /** The genres to choose from; without a metadata key, only those in the user's list. */
  get genres(): readonly Genre[] {
    return this.#shelves.genres
  }

  get genre(): Genre {
    const [first = this.chosenGenre] = this.genres
    return this.genres.includes(this.chosenGenre) ? this.chosenGenre : first
  }

  /** What the panel shows. Always the search if the current list has no genres, or lacks the chosen one. */
  get panelMode(): SearchPanelMode {
    const isThere = this.isGenreChosen ? this.genres.includes(this.chosenGenre) : this.genres.length > 0
    return isThere ? this.chosenPanel : 'buscar'
  }

  /** Titles of the chosen genre and kind; undefined until they are requested. */
  get titles(): GenreTitles | undefined {
    return this.#shelves.titlesOf(this.genre, this.kind)
  }

  /** Changes when the titles may have changed and must be loaded again. */
  get edition(): string | undefined {
    return this.#shelves.edition
  }

  get isSearching(): boolean {
    return this.#searches.isSearching
  }

  /** True if the search is taking so long that the previous content should be hidden. */
  get isWaitingShown(): boolean {
    return this.#searches.isSlow
  }

  get isListening(): boolean {
    return this.spoken.phase === 'listening'
  }

  /** Whether the titles of genres come from the metadata service. */
  get hasMetadata(): boolean {
    return this.#shelves.hasMetadata
  }

  setText(text: string) {
    this.text = text
  }

  /** Loads the titles of the chosen genre if they are missing or out of date, or failed to load. */
  loadTitles() {
    this.#shelves.open(this.genre, this.kind)
  }

  selectGenre(genre: Genre) {
    this.chosenGenre = genre
    this.mode = 'genre'
    this.chosenPanel = 'descubrir'
    this.isGenreChosen = true
    this.forgetResult()
  }

  selectKind(kind: TitleKind) {
    this.kind = kind
  }

  chooseAnotherGenre() {
    this.isGenreChosen = false
  }

  showSearch() {
    this.chosenPanel = 'buscar'
    if (this.result) this.mode = 'voice'
  }

  showGenres() {
    this.chosenPanel = 'descubrir'
    this.mode = 'genre'
    this.isGenreChosen = false
  }

  toggleColumn(kind: ResultKind) {
    const folded = new Set(this.foldedColumns)
    if (!folded.delete(kind)) folded.add(kind)
    this.foldedColumns = folded
  }

  /** Clears the text and its results. */
  clearSearch() {
    this.#searches.giveUp()
    this.text = ''
    this.mode = 'genre'
    this.forgetResult()
  }

  /** Searches for the typed text. Returns false if there is none. */
  submitText(limit: number): boolean {
    const query = this.text.trim()
    if (query) void this.runSearch(query, limit)
    return query !== ''
  }

  /** Listens for one phrase and searches for it. */
  async startVoice(limit: number) {
    if (this.spoken.phase !== 'idle' || this.isSearching) return
    this.showSearch()
    const isWanted = this.#captures.begin()
    const isReady = await this.#voice.ensureSpeechReady()
    if (!isWanted()) return
    if (!isReady) {
      replaceSnackBar('No se pudo iniciar el reconocimiento de voz.', { icon: 'microphone', error: true })
      return
    }
    const words = await this.spoken.hear()
    if (words === undefined) {
      replaceSnackBar('No se pudo activar el micrófono.', { icon: 'microphone', error: true })
    } else if (words) {
      runInAction(() => (this.heard = words))
      await this.runSearch(words, limit)
      runInAction(() => (this.heard = undefined))
    }
  }

  /** Stops listening. Called when another section is shown. */
  leave() {
    this.#captures.end()
    this.spoken.cancel()
  }

  stop() {
    this.#stopFollowing()
    this.leave()
    this.#searches.giveUp()
  }

  /**
   * Makes the device assign moods to films in the background, and keeps the progress in `moods`. Failures are only
   * logged, but if the key for the model is missing, the user is told once.
   */
  async runMoodClassification() {
    if (this.moods) return
    try {
      await this.#parts.search.classifyCatalogMoods((done, total) =>
        runInAction(() => (this.moods = { done, total })),
      )
    } catch (error) {
      if (!isMoodClassifierKeyMissing(error)) log.warn('[Explore] moods:', error)
      else if (!wasToldOfMissingKey) {
        wasToldOfMissingKey = true
        replaceSnackBar('IA no disponible. Añade tu clave en Ajustes › Configurar clave API.', {
          icon: 'assistant',
        })
      }
    } finally {
      runInAction(() => (this.moods = undefined))
    }
  }

  private async runSearch(query: string, limit: number) {
    this.chosenPanel = 'buscar'
    this.text = query
    await this.#searches.run({ query, limit }, result => {
      if (this.panelMode === 'buscar') this.mode = 'voice'
      if (result) this.show(query, result)
    })
  }

  private show(query: string, result: AiSearchResult) {
    // Opens the search and unfolds all columns, unless there were already results: the user may then have folded some
    // columns, or be looking at something else.
    if (!this.result) {
      this.mode = 'voice'
      this.chosenPanel = 'buscar'
      this.foldedColumns = new Set()
    }
    this.query = query
    this.result = result
  }

  private forgetResult() {
    this.result = undefined
    this.query = ''
  }
}

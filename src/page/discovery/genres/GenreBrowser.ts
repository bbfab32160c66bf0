import { compareStructural, makeAutoObservable, observableRef, reaction } from 'mobx'
import type { TitleKind } from '../../../core/catalog'
import { type Clock, SingleTimer, systemClock } from '../../../core/clock'
import { type Genre, genres } from '../../../core/discovery/genres'
import { FocusNode, FocusNodePool } from '../../ui/focus'
import { replaceSnackBar } from '../../ui/routes'
import { type GenreLists, GenreShelves } from './GenreShelves'
import type { GenreTitles } from './GenreTitles'

/** How long a genre must have the focus before it is shown, so that genres passed on the way aren't loaded. */
const restMs = 280
const hintsMs = 7000

/**
 * The titles of a genre and the focus nodes of their tiles. Each genre has its own nodes, so that its tiles are never
 * confused with another genre's.
 */
interface Shelf {
  titles: GenreTitles
  tiles: FocusNodePool
}

interface Surroundings {
  lists: GenreLists
  /** The country whose popular titles come first. Observed: when it changes, the titles reload. */
  region: () => string
  focusTopNavigation: () => void
  clock?: Clock
}

/**
 * The state of the TV's genre screen: genres on the left, the titles of one of them on the right, and how the remote
 * moves between them.
 */
export class GenreBrowser {
  kind: TitleKind = 'movie'
  areHintsShown = true
  readonly rows = new FocusNodePool('tv_ia_genre', genres.length)
  readonly kindTabs: [FocusNode, FocusNode] = [
    new FocusNode('tv_ia_movies_tab'),
    new FocusNode('tv_ia_series_tab'),
  ]
  /** The container of the titles; has the focus itself while they load. */
  readonly results = new FocusNode('tv_ia_grid')
  readonly retryButton = new FocusNode('tv_ia_retry')
  readonly moreButton = new FocusNode('tv_ia_load_more')
  /** The last selected genre, which the current list may not have. */
  private chosen = genres[0]!
  readonly #shelves: GenreShelves
  /** The last focused genre; shown once the focus rests. */
  #passed = genres[0]!
  readonly #tiles = new WeakMap<GenreTitles, FocusNodePool>()
  readonly #surroundings: Surroundings
  readonly #rest: SingleTimer
  readonly #hints: SingleTimer

  constructor(surroundings: Surroundings) {
    this.#surroundings = surroundings
    const { lists, region, clock = systemClock } = surroundings
    this.#shelves = new GenreShelves(lists, region)
    this.#rest = new SingleTimer(clock)
    this.#hints = new SingleTimer(clock)
    makeAutoObservable<this, 'chosen'>(
      this,
      {
        rows: false,
        kindTabs: false,
        results: false,
        retryButton: false,
        moreButton: false,
        chosen: observableRef,
        follow: false,
      },
      { autoBind: true },
    )
  }

  /** Loads the titles of each genre that is shown, until the returned function is called. */
  follow(): () => void {
    const shelves = this.#shelves
    const stopFollowing = shelves.follow()
    const stop = reaction(() => [this.genre, this.kind, shelves.edition], this.openShelf, {
      fireImmediately: true,
      equals: compareStructural,
    })
    this.#hints.start(hintsMs, this.hideHints)
    return () => {
      stop()
      stopFollowing()
      this.#rest.stop()
      this.#hints.stop()
    }
  }

  /** True if the titles come from the metadata service. */
  get hasMetadata(): boolean {
    return this.#shelves.hasMetadata
  }

  /** The genres to choose from; the current list may have none. */
  get genres(): readonly Genre[] {
    return this.#shelves.genres
  }

  get hasGenres(): boolean {
    return this.genres.length > 0 || this.#shelves.isLoading
  }

  get genre(): Genre {
    return this.genres.includes(this.chosen) ? this.chosen : (this.genres[0] ?? this.chosen)
  }

  get shelf(): Shelf | undefined {
    const titles = this.titlesOf(this.genre)
    if (!titles) return undefined
    const tiles = this.#tiles.get(titles) ?? new FocusNodePool('tv_ia_grid')
    this.#tiles.set(titles, tiles)
    return { titles, tiles }
  }

  /** Undefined for a genre that hasn't been opened yet. */
  titlesOf(genre: Genre): GenreTitles | undefined {
    return this.#shelves.titlesOf(genre, this.kind)
  }

  showKind(kind: TitleKind) {
    this.kind = kind
  }

  /** Called when a genre receives the focus. Shows its titles if the focus stays there. */
  onRowFocused(genre: Genre) {
    this.#passed = genre
    this.#rest.start(restMs, this.showFocusedGenre)
  }

  focusRow(genre = this.#passed) {
    this.rows.nodeAt(this.genres.indexOf(genre)).focus()
  }

  focusKindTab() {
    this.kindTabs[this.kind === 'movie' ? 0 : 1].focus()
  }

  focusTopNavigation() {
    this.#surroundings.focusTopNavigation()
  }

  /**
   * Moves the focus to the first title, to its placeholder while loading, or to the retry button after a failure. If
   * there are no titles, moves it to the tabs for films and series, because the other kind may have some.
   */
  enterResults() {
    this.showFocusedGenre()
    this.hideHints()
    const { titles, tiles } = this.shelf!
    const isEmpty = titles.items.length === 0
    if (isEmpty && !titles.isLoading && !titles.hasFailed) return this.focusKindTab()
    if (isEmpty) this.results.focus()
    if (!titles.hasFailed) tiles.nodeAt(0).focus()
  }

  retry() {
    const { titles, tiles } = this.shelf!
    void titles.load()
    tiles.nodeAt(0).focus()
  }

  /** Loads the next page, then focuses its first title if the "Cargar más" button still has the focus. */
  async loadMore() {
    const { titles, tiles } = this.shelf!
    const known = titles.items.length
    const hasCome = await titles.loadMore()
    if (hasCome === false) replaceSnackBar('No se pudo cargar más resultados', { durationMs: 2000 })
    else if (hasCome && this.shelf?.titles === titles && this.moreButton.hasFocus)
      tiles.nodeAt(Math.min(known, titles.items.length - 1)).focus()
  }

  private showFocusedGenre() {
    this.#rest.stop()
    if (this.chosen === this.#passed) return
    this.chosen = this.#passed
    this.openShelf()
  }

  private hideHints() {
    this.areHintsShown = false
  }

  private openShelf() {
    this.#shelves.open(this.genre, this.kind)
  }
}

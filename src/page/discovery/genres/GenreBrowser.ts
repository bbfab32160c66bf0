import { compareStructural, makeAutoObservable, observableRef, reaction } from 'mobx'
import type { TitleKind } from '../../../core/catalog'
import { type Clock, SingleTimer, systemClock } from '../../../core/clock'
import { type Genre, genres } from '../../../core/discovery/genres'
import { FocusNode, FocusNodePool } from '../../ui/focus'
import { replaceSnackBar } from '../../ui/routes'
import { type GenreLists, GenreShelves } from './GenreShelves'
import type { GenreTitles } from './GenreTitles'

/** A genre that the focus only passes over is never asked for. */
const restMs = 280
const hintsMs = 7000

/** The titles of a genre with the places that they give the focus: another genre's tiles are never mistaken for them. */
interface Shelf {
  titles: GenreTitles
  tiles: FocusNodePool
}

interface Surroundings {
  lists: GenreLists
  /** Whose taste orders the titles; observed. */
  region: () => string
  focusTopNavigation: () => void
  clock?: Clock
}

/** Genres on the left, the titles of one of them on the right, and the remote's way between them. */
export class GenreBrowser {
  kind: TitleKind = 'movie'
  areHintsShown = true
  readonly rows = new FocusNodePool('tv_ia_genre', genres.length)
  readonly kindTabs: [FocusNode, FocusNode] = [
    new FocusNode('tv_ia_movies_tab'),
    new FocusNode('tv_ia_series_tab'),
  ]
  /** Around the titles. It holds the focus itself while they are on their way. */
  readonly results = new FocusNode('tv_ia_grid')
  readonly retryButton = new FocusNode('tv_ia_retry')
  readonly moreButton = new FocusNode('tv_ia_load_more')
  /** What was chosen last; the list in use may lack it. */
  private chosen = genres[0]!
  private readonly shelves: GenreShelves
  /** The genre that the remote was on last; it is shown once the focus rests. */
  #passed = genres[0]!
  readonly #tiles = new WeakMap<GenreTitles, FocusNodePool>()
  readonly #surroundings: Surroundings
  readonly #rest: SingleTimer
  readonly #hints: SingleTimer

  constructor(surroundings: Surroundings) {
    this.#surroundings = surroundings
    const { lists, region, clock = systemClock } = surroundings
    this.shelves = new GenreShelves(lists, region)
    this.#rest = new SingleTimer(clock)
    this.#hints = new SingleTimer(clock)
    makeAutoObservable<this, 'chosen' | 'shelves'>(
      this,
      {
        rows: false,
        kindTabs: false,
        results: false,
        retryButton: false,
        moreButton: false,
        chosen: observableRef,
        shelves: false,
        follow: false,
      },
      { autoBind: true },
    )
  }

  /** Loads what is to be shown until the returned function is called. */
  follow(): () => void {
    const { shelves } = this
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

  /** The titles come from the metadata service. */
  get hasMetadata(): boolean {
    return this.shelves.hasMetadata
  }

  /** To choose from; the list in use may have none. */
  get genres(): readonly Genre[] {
    return this.shelves.genres
  }

  get hasGenres(): boolean {
    return this.genres.length > 0 || this.shelves.isLoading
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

  /** Undefined for a genre that nobody has looked at yet. */
  titlesOf(genre: Genre): GenreTitles | undefined {
    return this.shelves.titlesOf(genre, this.kind)
  }

  showKind(kind: TitleKind) {
    this.kind = kind
  }

  /** The focus has come to a genre: it is shown when it stays. */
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
   * To the first title; if there is none yet, to the place where it will be; after a failure to the way to try again.
   * Where there are none, the other kind may have some.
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

  /** Leads on to the first new title, if the viewer has waited for it. */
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
    this.shelves.open(this.genre, this.kind)
  }
}

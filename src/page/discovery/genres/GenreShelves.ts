import { observable, reaction } from 'mobx'
import type { TitleKind } from '../../../core/catalog'
import { type Genre, genres } from '../../../core/discovery/genres'
import type { HomeLists } from '../HomeLists'
import { HomeRow } from '../HomeRow'
import { GenreTitles } from './GenreTitles'

export type GenreLists = Pick<HomeLists, 'hasKey' | 'source' | 'lateLookUps' | 'discoverGenre' | 'ownGenres'>

/** The genres to choose from, and the titles of those that have been opened. */
export class GenreShelves {
  readonly #lists: GenreLists
  /** The country whose popular titles come first. Observed: when it changes, `edition` changes. */
  readonly #region: () => string
  readonly #own: HomeRow<Genre>
  readonly #titles = observable.map<string, GenreTitles>({}, { deep: false })

  constructor(lists: GenreLists, region: () => string) {
    this.#lists = lists
    this.#region = region
    this.#own = new HomeRow({
      source: () => (this.hasMetadata ? undefined : lists.source),
      load: async () => ({ items: await lists.ownGenres() }),
    })
  }

  /** True if the titles come from the metadata service. */
  get hasMetadata(): boolean {
    return this.#lists.hasKey === true
  }

  /**
   * All genres or, without a key for the metadata service, only those in the user's list; empty until they are known.
   */
  get genres(): readonly Genre[] {
    return this.hasMetadata ? genres : this.#own.items
  }

  get isLoading(): boolean {
    return !this.hasMetadata && this.#own.isLoading
  }

  /** Changes when there may be different titles. Screens must then call `open` again. */
  get edition(): string | undefined {
    const { source, lateLookUps } = this.#lists
    return source && `${source.edition} ${this.#region()} ${lateLookUps}`
  }

  /** Keeps the genres up to date until the returned function is called. */
  follow(): () => void {
    return reaction(
      () => this.edition,
      () => void this.#own.refresh(),
      { fireImmediately: true },
    )
  }

  /** Undefined for a genre that hasn't been opened yet. */
  titlesOf(genre: Genre, kind: TitleKind): GenreTitles | undefined {
    return this.#titles.get(this.#keyOf(genre, kind))
  }

  /** Loads the genre's titles if they are missing or out of date, or if they failed to load. */
  open(genre: Genre, kind: TitleKind) {
    const key = this.#keyOf(genre, kind)
    const known = this.#titles.get(key)
    const titles = known ?? new GenreTitles(this.#lists, { genre, kind, region: this.#region() })
    if (!known) this.#titles.set(key, titles)
    void (titles.hasFailed ? titles.load() : titles.refresh())
  }

  /** Uses the name, because several genres share an id. */
  #keyOf(genre: Genre, kind: TitleKind): string {
    return `${this.#region()}|${genre.name}|${kind}`
  }
}

import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { TitleKind } from '../../../core/catalog'
import type { Genre } from '../../../core/discovery/genres'
import type { TmdbItem } from '../../../core/discovery/tmdbItem'
import type { DiscoveryApi, TmdbPage } from '../../../device/api'

/** More pages of a genre than anybody looks through. */
const mostPages = 3

export interface GenreQuery {
  genre: Genre
  kind: TitleKind
  region: string
}

type Discovery = Pick<DiscoveryApi, 'discoverByGenrePage'>

/** The most popular titles of a genre: one page, and up to two more for who asks. */
export class GenreTitles {
  titles: readonly TmdbItem[] = []
  phase: 'loading' | 'loaded' | 'failed' = 'loading'
  isLoadingMore = false
  pagesLoaded = 0
  private pagesKnown = 0
  readonly #discovery: Discovery
  readonly #query: GenreQuery

  constructor(discovery: Discovery, query: GenreQuery) {
    this.#discovery = discovery
    this.#query = query
    makeAutoObservable(this, { titles: observableRef })
  }

  /** Of those that can be looked through. */
  get pageCount(): number {
    return Math.min(this.pagesKnown, mostPages)
  }

  get hasMore(): boolean {
    return this.pagesLoaded < this.pageCount
  }

  /** The first page; also tries again what failed. */
  async load() {
    this.phase = 'loading'
    const page = await this.fetch(1)
    runInAction(() => {
      this.phase = page ? 'loaded' : 'failed'
      if (page) this.add(page)
    })
  }

  /**
   * Answers whether the next page has come, and nothing when there is none or it is on its way already. A page that
   * didn't come is asked for again the next time.
   */
  async loadMore(): Promise<boolean | undefined> {
    if (!this.hasMore || this.isLoadingMore) return undefined
    this.isLoadingMore = true
    const page = await this.fetch(this.pagesLoaded + 1)
    runInAction(() => {
      this.isLoadingMore = false
      if (page) this.add(page)
    })
    return page !== undefined
  }

  private async fetch(page: number): Promise<TmdbPage | undefined> {
    const { genre, kind, region } = this.#query
    const genreId = kind === 'movie' ? genre.movieId : genre.seriesId
    const answer = await this.#discovery
      .discoverByGenrePage(kind, genreId, { region, page })
      .catch(() => undefined)
    // What has no page at all is no answer.
    return answer && answer.totalPages > 0 ? answer : undefined
  }

  /** The order of the service moves between two pages, so a title may come twice. */
  private add({ items, totalPages }: TmdbPage) {
    const known = new Set(this.titles.map(({ id }) => id))
    this.titles = [...this.titles, ...items.filter(({ id }) => !id || !known.has(id))]
    if (this.pagesLoaded === 0) this.pagesKnown = totalPages
    this.pagesLoaded++
  }
}

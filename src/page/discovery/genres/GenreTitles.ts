import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { GenrePage, GenreQuery, HomeLists, HomeTitle } from '../HomeLists'

/** More pages of a genre than anybody looks through. */
const mostPages = 3

/** The most popular titles of a genre: one page, and up to two more for who asks. */
export class GenreTitles {
  titles: readonly HomeTitle[] = []
  phase: 'loading' | 'loaded' | 'failed' = 'loading'
  isLoadingMore = false
  pagesLoaded = 0
  private pagesKnown = 0
  readonly #lists: Pick<HomeLists, 'discoverGenre'>
  readonly #query: GenreQuery

  constructor(lists: Pick<HomeLists, 'discoverGenre'>, query: GenreQuery) {
    this.#lists = lists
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

  private async fetch(page: number): Promise<GenrePage | undefined> {
    const answer = await this.#lists.discoverGenre(this.#query, page).catch(() => undefined)
    // What has no page at all is no answer.
    return answer && answer.totalPages > 0 ? answer : undefined
  }

  /** The order of the service moves between two pages, so a title may come twice. */
  private add({ items, totalPages }: GenrePage) {
    const known = new Set(this.titles.map(({ id }) => id))
    this.titles = [...this.titles, ...items.filter(({ id }) => !id || !known.has(id))]
    if (this.pagesLoaded === 0) this.pagesKnown = totalPages
    this.pagesLoaded++
  }
}

import { computed, makeObservable, observable, runInAction } from 'mobx'
import type { GenrePage, GenreQuery, HomeLists, HomeTitle } from '../HomeLists'
import { HomeRow } from '../HomeRow'

/** How many pages of a genre can be loaded at most. Nobody looks through more than that. */
const mostPages = 3

/** The titles of a genre, as provided by `discoverGenre`: one page, and up to two more on request. */
export class GenreTitles extends HomeRow<HomeTitle> {
  isLoadingMore = false
  pagesLoaded = 0
  private pagesKnown = 0
  readonly #lists: Pick<HomeLists, 'source' | 'discoverGenre'>
  readonly #query: GenreQuery

  constructor(lists: Pick<HomeLists, 'source' | 'discoverGenre'>, query: GenreQuery) {
    super({
      source: () => lists.source,
      load: async () => {
        const page = await this.#fetch(1)
        runInAction(() => (this.pagesKnown = page?.totalPages ?? 0))
        return page
      },
      // Never reloads because of age: that would send the viewer back to the first page.
      isOld: () => false,
    })
    this.#lists = lists
    this.#query = query
    makeObservable<this, 'pagesKnown'>(this, {
      isLoadingMore: observable,
      pagesLoaded: observable,
      pagesKnown: observable,
      pageCount: computed,
    })
  }

  /** How many pages can be loaded: the genre's pages, but at most `mostPages`. */
  get pageCount(): number {
    return Math.min(this.pagesKnown, mostPages)
  }

  get hasMore(): boolean {
    return this.pagesLoaded < this.pageCount
  }

  /**
   * Returns whether the next page has loaded, or undefined if there is none or it is already loading. After a failure,
   * the next call requests the same page again.
   */
  async loadMore(): Promise<boolean | undefined> {
    if (!this.hasMore || this.isLoadingMore) return undefined
    runInAction(() => (this.isLoadingMore = true))
    const page = await this.#fetch(this.pagesLoaded + 1)
    runInAction(() => {
      this.isLoadingMore = false
      if (page) this.#add(page)
    })
    return page !== undefined
  }

  protected override take(items: readonly HomeTitle[], owner: string) {
    super.take(items, owner)
    this.pagesLoaded = 1
  }

  async #fetch(page: number): Promise<GenrePage | undefined> {
    const answer = await this.#lists.discoverGenre(this.#query, page).catch(() => undefined)
    // An answer without any pages counts as a failure.
    return answer && answer.totalPages > 0 ? answer : undefined
  }

  /** Adds a page without the titles already there: the service's order changes between requests, so some may repeat. */
  #add({ items }: GenrePage) {
    const known = new Set(this.items.map(({ id }) => id))
    this.items = [...this.items, ...items.filter(({ id }) => !id || !known.has(id))]
    this.pagesLoaded++
  }
}

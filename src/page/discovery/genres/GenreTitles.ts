import { computed, makeObservable, observable, runInAction } from 'mobx'
import type { GenrePage, GenreQuery, HomeLists, HomeTitle } from '../HomeLists'
import { HomeRow } from '../HomeRow'

/** More pages of a genre than anybody looks through. */
const mostPages = 3

/** The most popular titles of a genre: one page, and up to two more for who asks. */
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
      // Who has looked through its pages isn't sent back to the first.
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

  /** Of those that can be looked through. */
  get pageCount(): number {
    return Math.min(this.pagesKnown, mostPages)
  }

  get hasMore(): boolean {
    return this.pagesLoaded < this.pageCount
  }

  /**
   * Answers whether the next page has come, and nothing when there is none or it is on its way already. A page that
   * didn't come is asked for again the next time.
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
    // What has no page at all is no answer.
    return answer && answer.totalPages > 0 ? answer : undefined
  }

  /** The order of the service moves between two pages, so a title may come twice. */
  #add({ items }: GenrePage) {
    const known = new Set(this.items.map(({ id }) => id))
    this.items = [...this.items, ...items.filter(({ id }) => !id || !known.has(id))]
    this.pagesLoaded++
  }
}

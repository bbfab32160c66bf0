import { makeAutoObservable, observableRef, reaction, runInAction, when } from 'mobx'
import { type StreamItem, streamItemKey, type TitleKind } from '../../../core/catalog'
import { type Clock, sleep, systemClock } from '../../../core/clock'
import { titleWithDetails } from '../../../core/discovery/tmdbDetails'
import { offerKindLabel } from '../../../core/discovery/watchProviders'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import type { KnownTitle } from '../../../core/titles/sameTitle'
import { shownTitle } from '../../../core/titles/shownTitle'
import type { AppObjects } from '../../window/AppObjects'
import { TitleCopies } from '../TitleCopies'
import type { TitleMetadata } from '../TitleMetadata'

/** What is known about the title when the page opens. */
export interface OpenedTitle {
  kind: TitleKind
  title: string
  /** The names and year by which the title is looked up in the active list. */
  known: KnownTitle
  /** The user's copy from which the page was opened, if any. */
  item?: StreamItem
  /** True if the viewer has chosen that copy in the user's lists. Copies in its language then come first. */
  isCopyChosen?: boolean
}

/**
 * How long a page opened from the user's lists waits for the metadata service's names before it searches the active
 * list for the item's own name.
 */
const nameWaitMs = 400

/** State of a title's TV page: the user's copies, the resume position, and the services that have the title. */
export class TvTitle {
  /** True until a search has found copies, or has ended without any. */
  isSearching = true
  /** Streaming services that have the title, such as "Netflix · Suscripción". */
  offers: readonly string[] = []
  readonly kind: TitleKind
  /** The copy from which the page was opened, unless the search has found it. */
  private unfound: StreamItem | undefined
  readonly #app: Pick<AppObjects, 'catalog' | 'device' | 'locale'>
  readonly #opened: OpenedTitle
  /** The copy from which the page was opened, at its current address. */
  #item: StreamItem | undefined
  readonly #copies: TitleCopies
  readonly #metadata: TitleMetadata
  readonly #clock: Clock
  readonly #searches = new Latest()

  constructor(
    app: Pick<AppObjects, 'catalog' | 'device' | 'locale'>,
    opened: OpenedTitle,
    metadata: TitleMetadata,
    clock = systemClock,
  ) {
    this.#app = app
    this.#opened = opened
    this.#item = opened.item
    this.#metadata = metadata
    this.#clock = clock
    this.kind = opened.kind
    const chosen = () => (opened.isCopyChosen ? this.#item : undefined)
    this.#copies = new TitleCopies(app, chosen)
    this.unfound = opened.item
    makeAutoObservable<this, 'unfound'>(
      this,
      { kind: false, offers: observableRef, unfound: observableRef, follow: false },
      { autoBind: true },
    )
  }

  /** Loads everything, and stays up to date with the lists and the history until the returned function is called. */
  follow(): () => void {
    const { catalog } = this.#app
    const now = { fireImmediately: true }
    const stops = [
      this.#copies.follow(),
      reaction(() => catalog.edition, this.findVersions, now),
      catalog.followItem(
        () => this.#item,
        today => {
          this.#item = today
          void this.findVersions()
        },
      ),
      reaction(() => this.#metadata.tmdbId, this.loadOffers, now),
    ]
    return () => {
      for (const stop of stops) stop()
      this.#searches.end()
    }
  }

  get name(): string {
    const { details } = this.#metadata
    return details?.title || details?.originalTitle || shownTitle({ name: this.#opened.title })
  }

  /**
   * The user's own copies. If the opened one wasn't found by name, it comes first, because the others may belong to
   * another title.
   */
  get versions(): readonly StreamItem[] {
    const { sorted } = this.#copies
    return this.unfound ? [this.unfound, ...sorted] : sorted
  }

  /** The version that the large buttons play. */
  get best(): StreamItem | undefined {
    return this.unfound ?? this.#copies.best
  }

  get resumeSeconds(): number | undefined {
    return this.kind === 'movie' && this.best ? this.#copies.resumeSecondsOf(this.best) : undefined
  }

  private async findVersions() {
    const isWanted = this.#searches.begin()
    const detailsAreThere = when(() => !this.#metadata.isLoading)
    this.isSearching = true

    const find = async () => {
      if (!isWanted()) return
      const known = titleWithDetails(this.#opened.known, this.#metadata.details)
      const versions = await this.#app.catalog.titles.matchTitle(this.kind, known).catch(error => {
        log.warn('[TvTitle] versions:', error)
        return []
      })
      if (!isWanted()) return
      if (versions.length > 0) this.show(versions)
      runInAction(() => (this.isSearching = this.#metadata.isLoading && versions.length === 0))
    }
    // The opened item is already shown. Waits briefly for the metadata service's names, so that all other copies appear
    // together.
    if (this.#item) await Promise.race([detailsAreThere, sleep(this.#clock, nameWaitMs)])
    await find()
    // Searches again once the details are there: other copies may be listed under the metadata service's name for the
    // title.
    await detailsAreThere
    await find()
  }

  private show(versions: readonly StreamItem[]) {
    const item = this.#item
    const key = item && streamItemKey(item)
    this.unfound = versions.some(version => streamItemKey(version) === key) ? undefined : item
    this.#copies.found = versions
  }

  private async loadOffers() {
    const { tmdbId } = this.#metadata
    if (!tmdbId) return
    try {
      const { providers } = await this.#app.device.discovery.fetchWatchProviders(this.kind, tmdbId, 'ES')
      const labels = providers
        .filter(({ providerName }) => providerName)
        .map(({ providerName, offers: [offer] }) =>
          offer ? `${providerName} · ${offerKindLabel(offer)}` : providerName,
        )
      runInAction(() => (this.offers = labels))
    } catch (error) {
      log.warn('[TvTitle] services:', error)
    }
  }
}

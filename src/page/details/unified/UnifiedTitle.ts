import { makeAutoObservable, observableRef, reaction, runInAction, when } from 'mobx'
import { findProviderForItem, type StreamItem } from '../../../core/catalog'
import { titleWithDetails } from '../../../core/discovery/tmdbDetails'
import type { WatchProviderOffer, WatchProviders } from '../../../core/discovery/watchProviders'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import type { KnownTitle } from '../../../core/titles/sameTitle'
import { startPlayback } from '../../player/startPlayback'
import { replaceSnackBar } from '../../ui/routes'
import type { AppObjects } from '../../window/AppObjects'
import { openTitleDetails } from '../openTitleDetails'
import { TitleCopies } from '../TitleCopies'
import type { TitleMetadata } from '../TitleMetadata'
import type { TmdbTitleInfo } from '../titlePages'

/** A title found outside the user's lists: the user's own copies, if any, and the services that have it. */
export class UnifiedTitle {
  readonly info: TmdbTitleInfo
  /**
   * True once the active list has been searched for the name that the page was opened with, or immediately if the
   * opener passed a copy. Copies may still be found under the metadata service's names.
   */
  isLookedUp: boolean
  offers: WatchProviders = { providers: [] }
  isLoadingOffers = false
  haveOffersFailed = false
  /** True while the player or the page of a series is opening or open. */
  isOpening = false
  readonly #app: AppObjects
  readonly #metadata: TitleMetadata
  readonly #copies: TitleCopies
  readonly #lookups = new Latest()

  constructor(app: AppObjects, info: TmdbTitleInfo, metadata: TitleMetadata) {
    this.#app = app
    this.info = info
    this.#metadata = metadata
    this.#copies = new TitleCopies(app)
    this.#copies.found = info.item ? [info.item] : []
    this.isLookedUp = info.item !== undefined
    makeAutoObservable(this, { info: false, offers: observableRef, follow: false }, { autoBind: true })
  }

  /** The user's own copies. */
  get copies(): readonly StreamItem[] {
    return this.#copies.sorted
  }

  /** The copy that the large button plays. */
  get best(): StreamItem | undefined {
    return this.#copies.best
  }

  /** Loads everything, and stays up to date with the lists and the history until the returned function is called. */
  follow(): () => void {
    const stops = [
      this.#copies.follow(),
      reaction(() => this.#app.catalog.edition, this.findCopies, { fireImmediately: true }),
    ]
    void this.loadOffers()
    return () => {
      for (const stop of stops) stop()
      this.#lookups.end()
    }
  }

  /** Loads the streaming services that have the title. Call it again to retry: failures aren't cached. */
  async loadOffers() {
    if (this.isLoadingOffers || this.offers.providers.length > 0) return
    this.isLoadingOffers = true
    const { kind, tmdbId } = this.info
    const offers = await this.#app.device.discovery
      .fetchWatchProviders(kind, tmdbId, 'ES')
      .catch(() => undefined)
    runInAction(() => {
      this.isLoadingOffers = false
      this.haveOffersFailed = !offers
      if (offers) this.offers = { ...offers, providers: knownServicesFirst(offers.providers) }
    })
  }

  /** Plays a film, or opens the seasons of a series. */
  async watch(copy: StreamItem) {
    if (this.isOpening) return
    this.isOpening = true
    try {
      if (this.info.kind === 'series') await openTitleDetails(copy)
      else await this.play(copy)
    } finally {
      runInAction(() => (this.isOpening = false))
    }
  }

  private async play(film: StreamItem) {
    if (!findProviderForItem(this.#app.catalog.providers, film))
      replaceSnackBar('No hay proveedor activo para reproducir.')
    else if (!film.url.trim()) replaceSnackBar('Esta película no tiene URL de reproducción.')
    else await startPlayback(this.#app, { type: 'movie', film })
  }

  private async findCopies() {
    const isWanted = this.#lookups.begin()
    const { kind, known, item } = this.info
    const find = async (title: KnownTitle) => {
      const copies = await this.#app.catalog.titles.matchTitle(kind, title).catch(error => {
        log.warn('[UnifiedTitle] catalog lookup:', error)
        return []
      })
      if (isWanted() && copies.length > 0) runInAction(() => (this.#copies.found = copies))
      return copies.length > 0
    }
    const isFound = await find(known)
    if (!isWanted()) return
    runInAction(() => {
      this.isLookedUp = true
      if (!isFound) this.#copies.found = item ? [item] : []
    })
    if (isFound) return
    await when(() => !this.#metadata.isLoading)
    if (isWanted()) await find(titleWithDetails(known, this.#metadata.details))
  }
}

/** The most common services in Spain, by their id or name in the metadata service. They are shown first. */
const knownIds = new Set([119, 337, 350, 149, 35])
const knownNames = new Set([
  'amazon prime video',
  'prime video',
  'disney plus',
  'disney+',
  'apple tv plus',
  'apple tv+',
  'movistar plus+',
  'movistar plus',
  'rakuten tv',
  'rakuten',
])

export function knownServicesFirst(providers: readonly WatchProviderOffer[]): WatchProviderOffer[] {
  const isKnown = ({ providerId, providerName }: WatchProviderOffer) =>
    knownIds.has(providerId) || knownNames.has(providerName.trim().toLowerCase())
  const byName = [...providers].sort((a, b) =>
    a.providerName < b.providerName ? -1 : a.providerName > b.providerName ? 1 : 0,
  )
  return [...byName.filter(isKnown), ...byName.filter(provider => !isKnown(provider))]
}

import { makeAutoObservable, observableRef, reaction, runInAction, when } from 'mobx'
import { findProviderForItem, type StreamItem, streamItemKey } from '../../../core/catalog'
import { titleWithDetails } from '../../../core/discovery/tmdbDetails'
import type { WatchProviderOffer, WatchProviders } from '../../../core/discovery/watchProviders'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import type { KnownTitle } from '../../../core/titles/sameTitle'
import { begunTitles } from '../../../core/watching/recentWatches'
import { startPlayback } from '../../player/startPlayback'
import { replaceSnackBar } from '../../ui/routes'
import type { AppObjects } from '../../window/AppObjects'
import { openTitleDetails } from '../openTitleDetails'
import type { TitleMetadata } from '../TitleMetadata'
import type { TmdbTitleInfo } from '../titlePages'
import { viewersLanguageFirst } from '../viewersLanguageFirst'

/** A title found outside the user's lists: the user's own copies, if any, and the services that have it. */
export class UnifiedTitle {
  readonly info: TmdbTitleInfo
  /** The user's own copies: the one being watched, then the best in the viewer's language. */
  copies: readonly StreamItem[]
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
  readonly #lookups = new Latest()

  constructor(app: AppObjects, info: TmdbTitleInfo, metadata: TitleMetadata) {
    this.#app = app
    this.info = info
    this.#metadata = metadata
    this.copies = info.item ? [info.item] : []
    this.isLookedUp = info.item !== undefined
    makeAutoObservable(
      this,
      { info: false, copies: observableRef, offers: observableRef, follow: false },
      { autoBind: true },
    )
  }

  /** Loads everything, and stays up to date with the lists until the returned function is called. */
  follow(): () => void {
    const stop = reaction(() => this.#app.catalog.edition, this.findCopies, { fireImmediately: true })
    void this.loadOffers()
    return () => {
      stop()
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
      // The large button now resumes this copy.
      void this.findCopies()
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
      const found = await this.#app.catalog.titles.matchTitle(kind, title).catch(error => {
        log.warn('[UnifiedTitle] catalog lookup:', error)
        return []
      })
      const copies = await this.begunFirst(viewersLanguageFirst(this.#app.catalog, kind, found))
      if (isWanted() && copies.length > 0) runInAction(() => (this.copies = copies))
      return copies.length > 0
    }
    const isFound = await find(known)
    if (!isWanted()) return
    runInAction(() => {
      this.isLookedUp = true
      if (!isFound) this.copies = item ? [item] : []
    })
    if (isFound) return
    await when(() => !this.#metadata.isLoading)
    if (isWanted()) await find(titleWithDetails(known, this.#metadata.details))
  }

  /** The large button plays the first copy. If the user is halfway through another one, that one should resume. */
  private async begunFirst(copies: readonly StreamItem[]): Promise<readonly StreamItem[]> {
    if (copies.length < 2) return copies
    const history = await this.#app.device.data.getRecentWatchHistory().catch(() => [])
    for (const { key, record } of begunTitles(history, history.length)) {
      const begun = copies.find(copy => copy.providerId === record.providerId && streamItemKey(copy) === key)
      if (begun) return [begun, ...copies.filter(copy => copy !== begun)]
    }
    return copies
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

import { type Clock, systemClock } from '../../core/clock'
import { log } from '../../core/log'
import { listPreference, numberPreference, type Preferences } from '../../core/preferences'

const lastRequestedKey = 'review_last_requested_ms'
const playsKey = 'review_meaningful_plays'
const dayMs = 24 * 60 * 60_000

/** The app store's own way of asking for a review. */
export interface StoreReview {
  isAvailable(): Promise<boolean>
  request(): Promise<void>
}

/** On a computer, the player doesn't come from an app store. */
const noStoreReview: StoreReview = { isAvailable: async () => false, request: async () => {} }

/** Asks for a review once three titles have played past the two-minute mark, but at most once every 60 days. */
export class ReviewService {
  readonly #preferences: Preferences
  readonly #store: StoreReview
  readonly #clock: Clock

  constructor(preferences: Preferences, store = noStoreReview, clock: Clock = systemClock) {
    this.#preferences = preferences
    this.#store = store
    this.#clock = clock
  }

  async recordMeaningfulPlay(titleKey: string, positionSeconds: number) {
    if (positionSeconds < 120) return
    // Without a store, there is no reason to remember what was watched. Earlier versions did.
    if (!(await this.#store.isAvailable())) return this.#preferences.remove(playsKey)
    const lastRequested = numberPreference(this.#preferences, lastRequestedKey) ?? 0
    if (lastRequested >= 1 && this.#clock.now() - lastRequested < 60 * dayMs) return
    const plays = listPreference(this.#preferences, playsKey) ?? []
    if (plays.includes(titleKey)) return
    const counted = [...plays, titleKey]
    await this.#preferences.set(playsKey, counted)
    if (counted.length < 3) return
    log.info(`📝 ReviewService: solicitando reseña tras ${counted.length} plays`)
    await this.#store.request()
    await this.#preferences.set(lastRequestedKey, this.#clock.now())
    await this.#preferences.remove(playsKey)
  }
}

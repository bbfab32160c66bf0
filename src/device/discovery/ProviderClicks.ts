import type { Clock } from '../../core/clock'
import { isJsonObject } from '../../core/json'
import { type Preferences, textPreference } from '../../core/preferences'
import { localTime } from '../../core/time/localTime'
import type { AttributionClick } from './api'

const eventsKey = 'telvane.attribution.events.v1'
const clicksKey = 'telvane.attribution.provider_clicks.v1'
const mostEvents = 80

/**
 * Records, on this device only, which streaming services were opened from the player. Each change is made in one step,
 * so that two simultaneous clicks both count. Data stored in another format is left unchanged.
 */
export class ProviderClicks {
  readonly #preferences: Preferences
  readonly #clock: Clock

  constructor(preferences: Preferences, clock: Clock) {
    this.#preferences = preferences
    this.#clock = clock
  }

  async countProviderClick(watchProviderId: number, name: string) {
    await this.#change(clicksKey, '{}', clicks => {
      if (!isJsonObject(clicks)) return undefined
      const count = Math.trunc(Number(clicks[watchProviderId] ?? 0))
      return { ...clicks, [watchProviderId]: count + 1, [`name_${watchProviderId}`]: name }
    })
  }

  async recordAttributionEvent({ kind, source, url, title, tmdbId, provider, offers }: AttributionClick) {
    const event = {
      ts: localTime(this.#clock.now()),
      source,
      title,
      movie: kind === 'movie',
      tmdbId,
      provider: provider?.trim() || undefined,
      offers: offers?.length ? offers : undefined,
      url: url.trim() || undefined,
    }
    await this.#change(eventsKey, '[]', events =>
      Array.isArray(events) ? [event, ...events].slice(0, mostEvents) : undefined,
    )
  }

  async #change(key: string, empty: string, change: (stored: unknown) => unknown) {
    try {
      const changed = change(JSON.parse(textPreference(this.#preferences, key) || empty))
      if (changed) await this.#preferences.set(key, JSON.stringify(changed))
    } catch {
      // Failing to count a click must not keep the user from opening the service.
    }
  }
}

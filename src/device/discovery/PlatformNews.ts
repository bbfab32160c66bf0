import type { Clock } from '../../core/clock'
import type { TmdbItem } from '../../core/discovery/tmdbItem'
import { isJsonObject } from '../../core/json'
import { type Preferences, textPreference } from '../../core/preferences'
import { seededRandom, seedOf, shuffled } from '../../core/random'
import { isoDate } from '../../core/time/dateText'
import type { KeptAnswers } from './KeptAnswers'
import { note, type TmdbClient, Unanswered } from './TmdbClient'
import type { TmdbLists } from './TmdbLists'

const day = 24 * 60 * 60_000

interface News {
  items: TmdbItem[]
  /** False if the request for films or the one for series failed. */
  isComplete: boolean
}

/** Popular titles on a streaming service: the same all day, even after a restart, and on every screen. */
export class PlatformNews {
  readonly #client: TmdbClient
  readonly #lists: TmdbLists
  readonly #kept: KeptAnswers
  readonly #preferences: Preferences
  readonly #clock: Clock

  constructor(
    client: TmdbClient,
    lists: TmdbLists,
    kept: KeptAnswers,
    { preferences, clock }: { preferences: Preferences; clock: Clock },
  ) {
    this.#client = client
    this.#lists = lists
    this.#kept = kept
    this.#preferences = preferences
    this.#clock = clock
  }

  async loadPlatformNewsDaily(watchProviderId: number, region: string): Promise<TmdbItem[]> {
    const date = isoDate(this.#clock.now())
    const place = `${region.toUpperCase()}_${watchProviderId}`
    const { items } = await this.#kept.get(
      `news ${date} ${place}`,
      async () => this.#stored(date, place) ?? (await this.#load(date, place, watchProviderId, region)),
      // Incomplete answers are requested again.
      ({ isComplete }) => (isComplete ? day : 0),
    )
    return items
  }

  #stored(date: string, place: string): News | undefined {
    try {
      const news: unknown = JSON.parse(textPreference(this.#preferences, keyOf(place)) ?? '')
      if (!isJsonObject(news) || news.date !== date || !Array.isArray(news.items)) return undefined
      // Older versions didn't store the language.
      if ((news.language ?? this.#client.language) !== this.#client.language) return undefined
      return news.items.every(isTextMap) ? { items: news.items as TmdbItem[], isComplete: true } : undefined
    } catch {
      return undefined
    }
  }

  async #load(date: string, place: string, watchProviderId: number, region: string): Promise<News> {
    const filter = {
      with_watch_providers: String(watchProviderId),
      watch_region: region,
      sort_by: 'popularity.desc',
    }
    const page = pageOfDay(this.#clock.now())
    const answers = await Promise.allSettled([
      this.#lists.discover('movie', page, filter),
      this.#lists.discover('series', page, filter),
    ])
    const items = answers.flatMap(answer => {
      if (answer.status === 'fulfilled') return answer.value.items.slice(0, 12)
      if (!(answer.reason instanceof Unanswered)) note(`Error en TmdbService (discover): ${answer.reason}`)
      return []
    })
    const news = {
      items: shuffled(items, seededRandom(seedOf(`${date}_${place}`))),
      isComplete: answers.every(({ status }) => status === 'fulfilled'),
    }
    if (news.isComplete) {
      const { language } = this.#client
      const stored = JSON.stringify({ date, language, items: news.items })
      // The device reports a failed write itself, and the titles are available anyway.
      await this.#preferences.set(keyOf(place), stored).catch(() => {})
    }
    return news
  }
}

const keyOf = (place: string) => `novedades_daily_v1_${place}`

const isTextMap = (item: unknown) =>
  isJsonObject(item) && Object.values(item).every(value => typeof value === 'string')

/** The page of results to show that day: 1 to 5 in turn, changing at midnight. */
export function pageOfDay(now: number): number {
  const date = new Date(now)
  // Counted in dates, because a day on which the clocks change has 23 or 25 hours.
  const today = Date.UTC(date.getFullYear(), date.getMonth(), date.getDate())
  const days = (today - Date.UTC(2024, 0, 1)) / day
  return (((days % 5) + 5) % 5) + 1
}

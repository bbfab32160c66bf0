import { type SeriesInfo, type StreamItem, streamItemKey } from '../../core/catalog'
import { type Clock, sleep, systemClock } from '../../core/clock'

interface SeriesInfoCacheEntry {
  info: SeriesInfo
  storedAt: number
}

const mostSeries = 100
const freshMs = 30 * 60_000

/**
 * Seasons and episodes of recently viewed series, by `streamItemKey`. Simultaneous requests for a series are shared.
 * All screens use the same cache, `app.seriesInfo`.
 */
export class SeriesInfoCache {
  /** Ordered by last use, the oldest first. */
  readonly #entries = new Map<string, SeriesInfoCacheEntry>()
  readonly #running = new Map<string, Promise<SeriesInfo | null>>()
  readonly #fetch: (address: string) => Promise<SeriesInfo | null>
  readonly #clock: Clock

  constructor(fetchXtreamSeriesInfo: (address: string) => Promise<SeriesInfo | null>, clock = systemClock) {
    this.#fetch = fetchXtreamSeriesInfo
    this.#clock = clock
  }

  putSeriesInfo(key: string, info: SeriesInfo) {
    this.#entries.delete(key)
    this.#entries.set(key, { info, storedAt: this.#clock.now() })
    for (const oldest of this.#entries.keys()) {
      if (this.#entries.size <= mostSeries) break
      this.#entries.delete(oldest)
    }
  }

  getFreshSeriesInfo(key: string): SeriesInfo | undefined {
    const info = this.peekSeriesInfo(key)
    const entry = this.#entries.get(key)
    if (!entry) return undefined
    this.#entries.delete(key)
    this.#entries.set(key, entry)
    return info
  }

  /** Reads an entry without counting as a use, so the series isn't kept for longer. */
  peekSeriesInfo(key: string): SeriesInfo | undefined {
    const entry = this.#entries.get(key)
    if (entry && this.isSeriesInfoCacheStale(entry)) this.#entries.delete(key)
    return this.#entries.get(key)?.info
  }

  isSeriesInfoCacheStale({ storedAt }: SeriesInfoCacheEntry): boolean {
    return this.#clock.now() - storedAt > freshMs
  }

  /**
   * Gets the series from the cache or its server. Null if the server can't answer; the next call then asks it again.
   */
  async fetchSeriesInfoCached(key: string, address: string): Promise<SeriesInfo | null> {
    const known = this.getFreshSeriesInfo(key)
    if (known) return known
    let running = this.#running.get(key)
    if (!running) {
      running = this.#load(key, address).finally(() => this.#running.delete(key))
      this.#running.set(key, running)
    }
    return running
  }

  /**
   * Prefetches the neighbours of the current series one after another, so that moving quickly through the grid doesn't
   * flood the server. Stops as soon as `isWanted` returns false.
   */
  async prefetchNeighbourSeriesInfo(
    series: readonly StreamItem[],
    index: number,
    { addressOf, isWanted }: { addressOf: (item: StreamItem) => string | undefined; isWanted: () => boolean },
  ): Promise<void> {
    for (const offset of [-2, -1, 1, 2]) {
      const neighbour = series[index + offset]
      const key = neighbour && streamItemKey(neighbour)
      const address = neighbour && addressOf(neighbour)?.trim()
      if (!key || !address || this.peekSeriesInfo(key)) continue
      await sleep(this.#clock, Math.abs(offset) * 120)
      if (!isWanted()) return
      await this.fetchSeriesInfoCached(key, address).catch(() => {})
    }
  }

  async #load(key: string, address: string) {
    const info = await this.#fetch(address)
    if (info) this.putSeriesInfo(key, info)
    return info
  }
}

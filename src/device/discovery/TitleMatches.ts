import { join } from 'node:path'
import { type StreamExtras, streamItemKey, type TitleKind } from '../../core/catalog'
import type { Clock } from '../../core/clock'
import { cachedTmdbId, tmdbMatchExtras } from '../../core/titles/tmdbMatch'
import { titlesToLookFor } from '../../core/titles/tmdbQuery'
import { KeptExtras } from '../data/KeptExtras'
import type { TitleItem, TmdbMatch } from './api'
import { note } from './TmdbClient'
import type { TmdbSearch } from './TmdbSearch'

export interface TitleMatchesOptions {
  search: TmdbSearch
  /** Where the matches are stored, to survive restarts. */
  folder: string
  /** Writes extra fields to an item's row. */
  mergeStreamExtras: (id: number, extras: StreamExtras) => Promise<void>
  clock: Clock
}

/** Finds the metadata service's entry for an item. Matches are stored in a file, and written to the item's row. */
export class TitleMatches {
  readonly #options: TitleMatchesOptions
  readonly #running = new Map<string, Promise<TmdbMatch | null>>()
  readonly #kept: KeptExtras

  constructor(options: TitleMatchesOptions) {
    this.#options = options
    this.#kept = new KeptExtras(join(options.folder, 'titleMatches.json'), options.clock)
  }

  /** Simultaneous requests for the same item share one search. */
  findTmdbMatch(item: TitleItem): Promise<TmdbMatch | null> {
    const kind: TitleKind = item.type === 'series' ? 'series' : 'movie'
    const key = `${kind} ${streamItemKey(item)}`
    let running = this.#running.get(key)
    if (!running) {
      running = this.#find(kind, key, item).finally(() => this.#running.delete(key))
      this.#running.set(key, running)
    }
    return running
  }

  async #find(kind: TitleKind, key: string, item: TitleItem): Promise<TmdbMatch | null> {
    const now = this.#options.clock.now()
    const own = cachedTmdbId(item, kind, now)
    if (own) return { tmdbId: own, extras: {} }
    const extras = await this.#kept.get(key)
    const remembered =
      extras && cachedTmdbId({ ...item, additionalInfoJson: JSON.stringify(extras) }, kind, now)
    if (remembered) {
      await this.#write(item, extras)
      return { tmdbId: remembered, extras }
    }
    const tmdbId = await this.#search(kind, item)
    if (!tmdbId) return null
    const found = tmdbMatchExtras(
      { ...item, additionalInfoJson: null },
      kind,
      tmdbId,
      this.#options.clock.now(),
    )!
    // Not stored without an address: the key is then the row id, which changes with the next import.
    if (item.url.trim()) await this.#kept.keep(key, found)
    await this.#write(item, found)
    return { tmdbId, extras: found }
  }

  async #search(kind: TitleKind, item: TitleItem): Promise<number | undefined> {
    for (const title of titlesToLookFor(item)) {
      const tmdbId = await this.#options.search.findId(kind, title)
      if (tmdbId) return tmdbId
    }
    return undefined
  }

  async #write({ id }: TitleItem, extras: StreamExtras) {
    if (!(id > 0)) return
    try {
      await this.#options.mergeStreamExtras(id, extras)
    } catch (error) {
      note(`The id of a title could not be stored: ${error}`)
    }
  }

  /** Resolves when everything is on disk. */
  flush(): Promise<void> {
    return this.#kept.flush()
  }
}

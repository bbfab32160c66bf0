import { join } from 'node:path'
import { type StreamExtras, streamItemKey, type TitleKind } from '../../core/catalogue'
import { type Clock, SingleTimer } from '../../core/clock'
import { isJsonObject } from '../../core/json'
import { cachedTmdbId, tmdbMatchExtras } from '../../core/titles/tmdbMatch'
import { tmdbSeriesCandidates, tmdbTitleCandidates } from '../../core/titles/tmdbQuery'
import { readIfThere, StateFile } from '../platform/files'
import type { TitleItem, TmdbMatch } from './api'
import { note } from './TmdbClient'
import type { TmdbSearch } from './TmdbSearch'

const mostMatches = 5000
/** Whoever goes through a list finds one title after the other. */
const writeAfterMs = 5000

export interface TitleMatchesOptions {
  search: TmdbSearch
  /** Where the matches are kept over restarts. */
  folder: string
  /** Writes extra texts to the row of an item. */
  mergeStreamExtras: (id: number, extras: StreamExtras) => Promise<void>
  clock: Clock
}

/**
 * Which title of the metadata service an item of the lists is. What was found is written to the item's row, and also
 * kept by the key of the item, because every import makes new rows.
 */
export class TitleMatches {
  readonly #options: TitleMatchesOptions
  readonly #running = new Map<string, Promise<TmdbMatch | null>>()
  readonly #known: Promise<Map<string, StreamExtras>>
  readonly #file: StateFile
  readonly #nextWrite: SingleTimer
  #toWrite = new Map<string, StreamExtras>()

  constructor(options: TitleMatchesOptions) {
    this.#options = options
    this.#nextWrite = new SingleTimer(options.clock)
    const path = join(options.folder, 'titleMatches.json')
    this.#known = readMatches(path).then(known => (this.#toWrite = known))
    this.#file = new StateFile(path, () => JSON.stringify([...this.#toWrite]))
  }

  /** Those who ask for one item in the same moment share the search. */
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
    const known = await this.#known
    const extras = known.get(key)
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
    this.#remember(known, key, item, found)
    await this.#write(item, found)
    return { tmdbId, extras: found }
  }

  async #search(kind: TitleKind, item: TitleItem): Promise<number | undefined> {
    const candidates = kind === 'movie' ? tmdbTitleCandidates(item) : tmdbSeriesCandidates(item)
    for (const candidate of candidates) {
      const tmdbId = await this.#options.search.findId(kind, candidate)
      if (tmdbId) return tmdbId
    }
    return undefined
  }

  #remember(known: Map<string, StreamExtras>, key: string, item: TitleItem, extras: StreamExtras) {
    // Without an address the key is the row, which the next import changes.
    if (!item.url.trim()) return
    known.delete(key)
    known.set(key, extras)
    if (known.size > mostMatches) known.delete(known.keys().next().value!)
    this.#nextWrite.start(writeAfterMs, () => void this.#file.save().catch(() => {}))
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
    if (!this.#nextWrite.isRunning) return this.#file.flush()
    this.#nextWrite.stop()
    return this.#file.save()
  }
}

async function readMatches(path: string): Promise<Map<string, StreamExtras>> {
  try {
    const entries: unknown = JSON.parse(String((await readIfThere(path)) ?? '[]'))
    const isMatch = (entry: unknown): entry is [string, StreamExtras] =>
      Array.isArray(entry) && typeof entry[0] === 'string' && isJsonObject(entry[1])
    return new Map(Array.isArray(entries) ? entries.filter(isMatch) : [])
  } catch {
    // All of it can be found again.
    return new Map()
  }
}

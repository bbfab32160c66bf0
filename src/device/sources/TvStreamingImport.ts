import type { ImportedKind } from '../../core/catalog'
import { type Clock, sleep, systemClock } from '../../core/clock'
import { logImport } from '../../core/importLog'
import { type ImportError, isOfStore } from '../../core/sources/importProblems'
import { categoryNamesById } from '../../core/titles/extras'
import type { ArrivingItems, CatalogWriter } from '../data/catalogWriter'
import type { ImportProgressEvent, KindProblems, LibraryOptions, TvStreamingImportResult } from './api'
import { importErrorFrom } from './importErrorFrom'
import { itemBatches } from './itemBatches'
import { groupNamesOf, type XtreamCategories, type XtreamClient } from './XtreamClient'
import { xtreamItemReader } from './xtreamItems'

const batchSize = 4000

/** Some servers send nothing to programs that they don't know. */
const headers = {
  'User-Agent': 'IPTVSmartersPlayer/4.0 (Linux; Android 12; es_ES)',
  Accept: 'application/json',
}
/** Providers generate the largest lists in full before sending the first byte. */
const limits = { headersTimeoutMs: 900_000, chunkTimeoutMs: 180_000 }

const pauseAfterLiveMs = 10_000
const pauseAfterSeriesMs = 3_000
const pausesBeforeRetryMs = [2_000, 5_000, 10_000]

interface KindTexts {
  fraction: keyof KindFractions
  /** Typical number of items of this kind, for the progress bar. */
  expected: number
  begin: string
  progress(count: number): string
  done(count: number): string
}

const kinds: Record<ImportedKind, KindTexts> = {
  live: {
    fraction: 'live',
    expected: 60_000,
    begin: 'Descargando canales Live…',
    progress: count => `Live… ${count} canales`,
    done: count => `${count} canales live importados`,
  },
  series: {
    fraction: 'series',
    expected: 50_000,
    begin: 'Descargando series…',
    progress: count => `Series… ${count}`,
    done: count => `${count} series importadas`,
  },
  movie: {
    fraction: 'movies',
    expected: 200_000,
    begin: 'Descargando películas…',
    progress: count => `Películas… ${count}`,
    done: count => `${count} películas importadas`,
  },
}

type KindFractions = Pick<ImportProgressEvent, 'live' | 'series' | 'movies'>

interface KindResult {
  /** Number of items stored by this import; 0 if the old ones were kept. */
  written: number
  received: number
  error?: ImportError
}

const nothing: KindResult = { written: 0, received: 0 }

export interface TvStreamingImportOptions {
  client: XtreamClient
  providerId: number
  writer: CatalogWriter
  /** Number of stored items per kind: a list that breaks off only replaces them if it has more. */
  stored: Record<ImportedKind, number>
  onProgress?: (event: ImportProgressEvent) => void
  signal?: AbortSignal
  clock?: Clock
}

/** Imports an account on a device with little memory: stores each kind in batches while it arrives. */
export class TvStreamingImport {
  readonly #options: TvStreamingImportOptions
  readonly #categories: XtreamCategories
  #fractions: KindFractions = { live: 0, series: 0, movies: 0 }

  constructor(categories: XtreamCategories, options: TvStreamingImportOptions) {
    this.#categories = categories
    this.#options = options
  }

  async importAllKinds(onChannels?: (count: number) => Promise<void>): Promise<TvStreamingImportResult> {
    const live = await this.#importKind('live')
    if (live.error && !live.written) throw live.error
    if (live.written > 0) await onChannels?.(live.written)
    logImport(`TvStreamingImport: pausa post-live tras ${live.written} live`)
    await this.#pause(pauseAfterLiveMs)
    return this.#importLibrary(live)
  }

  importVodAndSeries({ liveDone = false, kinds }: LibraryOptions = {}): Promise<TvStreamingImportResult> {
    if (liveDone) this.#fractions.live = 1
    return this.#importLibrary(nothing, kinds)
  }

  async #importLibrary(
    live: KindResult,
    kinds: readonly ImportedKind[] = ['series', 'movie'],
  ): Promise<TvStreamingImportResult> {
    const series = kinds.includes('series') ? await this.#importKind('series') : nothing
    if (kinds.length > 1) await this.#pause(pauseAfterSeriesMs)
    const movie = kinds.includes('movie') ? await this.#importKind('movie') : nothing
    const problems: KindProblems = {}
    for (const [kind, { error }] of Object.entries({ live, series, movie })) {
      if (error) problems[kind as ImportedKind] = error.code
    }
    return {
      live: live.written,
      series: series.written,
      vod: movie.written,
      problems,
      total: await this.#options.writer.finishImport(this.#options.providerId),
    }
  }

  async #importKind(kind: ImportedKind): Promise<KindResult> {
    const { begin, done, fraction } = kinds[kind]
    this.#report(begin)
    const result = await this.#streamWithRetry(kind)
    this.#fractions[fraction] = 1
    this.#report(done(result.written))
    return result
  }

  /** Requests a list again, up to three times, if it is empty or nothing arrives: busy servers return nothing. */
  async #streamWithRetry(kind: ImportedKind): Promise<KindResult> {
    for (let tries = 0; ; tries++) {
      const result = await this.#stream(kind)
      const pauseMs = pausesBeforeRetryMs[tries]
      if (result.written > 0 || result.received > 4 || pauseMs === undefined) return result
      logImport(`TvStreamingImport ${kind} vacío (${result.received}B) — reintento ${tries + 1}/3`)
      await this.#pause(pauseMs)
    }
  }

  async #stream(kind: ImportedKind): Promise<KindResult> {
    const { client, providerId, signal, writer } = this.#options
    const replacement = writer.replaceKind(providerId, kind)
    const groups = new Set(groupNamesOf(this.#categories[kind]))
    const result: KindResult = { ...nothing }
    const onProgress = (bytes: number) => {
      result.received = bytes
    }
    try {
      const list = await client.openList(kind, { headers, onProgress, ...limits })
      for await (const items of itemBatches(list, this.#itemReader(kind), batchSize)) {
        await replacement.put(items)
        for (const { categoryName } of items) groups.add(categoryName.trim())
        this.#count(kind, replacement.written)
      }
    } catch (error) {
      logImport(`streamType ${kind} error tras ${replacement.written} items`, error)
      result.error = importErrorFrom(error)
      if (signal?.aborted) {
        await replacement.discard()
        throw error
      }
    }
    await this.#keepOrDiscard(kind, replacement, result)
    if (result.written > 0) await writer.replaceCategoriesForProvider(providerId, kind, groups)
    logImport(`streamType ${kind} → ${result.written} items (${Math.floor(result.received / 1024)} KiB)`)
    return result
  }

  #itemReader(kind: ImportedKind) {
    const { client, providerId } = this.#options
    const groups = categoryNamesById(this.#categories[kind])
    const source = { providerId, kind, streamBase: client.serverBase, groups }
    return xtreamItemReader(source, { whileStreaming: true })
  }

  /** A list that broke off only replaces the stored one if it has more items. */
  async #keepOrDiscard(kind: ImportedKind, replacement: ArrivingItems, result: KindResult) {
    const { written } = replacement
    const { error } = result
    const isWorthIt = !error || (!isOfStore(error.code) && written > this.#options.stored[kind])
    try {
      if (!written || !isWorthIt) return await replacement.discard()
      await replacement.finish()
      this.#options.stored[kind] = written
      result.written = written
    } catch (failure) {
      result.error = importErrorFrom(failure)
      await replacement.discard()
    }
  }

  #count(kind: ImportedKind, written: number) {
    const { expected, fraction, progress } = kinds[kind]
    this.#fractions[fraction] = countFraction(written, expected)
    this.#report(progress(written))
  }

  #report(message: string) {
    this.#options.onProgress?.({ overall: overallFraction(this.#fractions), message, ...this.#fractions })
  }

  #pause(delayMs: number): Promise<void> {
    const { clock = systemClock, signal } = this.#options
    return sleep(clock, delayMs, signal)
  }
}

/** The progress of a list of unknown length. It never reaches 1. */
function countFraction(count: number, expected: number): number {
  return count < 1 ? 0 : Math.min(count / (count + expected), 0.92)
}

function overallFraction({ live, series, movies }: KindFractions): number {
  return Math.min((live + series + movies) * 0.28 + 0.05, 0.89)
}

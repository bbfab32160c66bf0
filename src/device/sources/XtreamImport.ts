import { RpcTarget } from 'capnweb'
import type { ImportedKind } from '../../core/catalog'
import type { Clock } from '../../core/clock'
import { categoryNamesById } from '../../core/titles/extras'
import type { StreamCounts } from '../data/api'
import type { ArrivingItems, CatalogWriter } from '../data/catalogWriter'
import type { AccountImport, ImportProgressEvent, LibraryOptions } from './api'
import { ImportRun } from './ImportRun'
import { itemBatches } from './itemBatches'
import { fractionArrived, report, reportSometimes } from './progress'
import { TvStreamingImport } from './TvStreamingImport'
import { groupNamesOf, type XtreamCategories, XtreamClient } from './XtreamClient'
import { xtreamItemReader } from './xtreamItems'

export interface AccountSource {
  providerId: number
  server: string
  /** What is stored for the provider when the import starts. */
  stored: StreamCounts
}

export interface ImportTools {
  writer: CatalogWriter
  /** Called when the import has been disposed and all of its work has stopped. */
  onEnd: () => void
  clock?: Clock
}

/** Small enough for the garbage collector to free each batch while it is young, which saves both memory and time. */
const batchSize = 2000

/** Items of a kind that have arrived but aren't visible yet. */
interface Arrived {
  items: ArrivingItems
  groups: Set<string>
}

export class XtreamImport extends RpcTarget implements AccountImport {
  readonly #source: AccountSource
  readonly #writer: CatalogWriter
  readonly #clock?: Clock
  readonly #run: ImportRun
  readonly #client: XtreamClient
  #categories: XtreamCategories = { live: [], movie: [], series: [] }
  readonly #arrived = new Map<ImportedKind, Arrived>()

  constructor(
    source: AccountSource,
    { writer, onEnd, clock }: ImportTools,
    keepFormats?: (formats: unknown) => Promise<void>,
  ) {
    super()
    this.#source = { ...source, stored: { ...source.stored } }
    this.#writer = writer
    this.#clock = clock
    this.#run = new ImportRun(async () => {
      for (const kind of this.#arrived.keys()) await this.#forget(kind)
      onEnd()
    })
    this.#client = new XtreamClient({ ...source, signal: this.#run.signal, keepFormats })
  }

  authenticate() {
    return this.#run.step(() => this.#client.authenticate())
  }

  fetchCategories() {
    return this.#run.step(async () => {
      this.#categories = await this.#client.fetchAllCategories()
    })
  }

  download(kind: ImportedKind, onProgress?: (fraction: number) => void) {
    const progress = reportSometimes(onProgress)
    return this.#run.step(async () => {
      await this.#forget(kind)
      const items = this.#writer.replaceKind(this.#source.providerId, kind)
      const groups = new Set(groupNamesOf(this.#categories[kind]))
      this.#arrived.set(kind, { items, groups })
      try {
        const list = await this.#client.openList(kind, {
          onProgress: (received, total) => progress(fractionArrived(received, total)),
        })
        for await (const batch of itemBatches(list, this.#itemReader(kind), batchSize)) {
          await items.put(batch)
          for (const { categoryName } of batch) groups.add(categoryName.trim())
        }
        return items.written
      } catch (error) {
        await this.#forget(kind)
        throw error
      }
    })
  }

  #itemReader(kind: ImportedKind) {
    const groups = categoryNamesById(this.#categories[kind])
    const { providerId } = this.#source
    return xtreamItemReader({ providerId, kind, streamBase: this.#client.serverBase, groups })
  }

  async #forget(kind: ImportedKind) {
    await this.#arrived.get(kind)?.items.discard()
    this.#arrived.delete(kind)
  }

  store(kind: ImportedKind) {
    return this.#run.step(async () => {
      const arrived = this.#arrived.get(kind)
      if (!arrived?.items.written) return
      await arrived.items.finish()
      this.#arrived.delete(kind)
      arrived.groups.delete('')
      await this.#writer.replaceCategoriesForProvider(this.#source.providerId, kind, arrived.groups)
    })
  }

  finish() {
    return this.#run.step(() => this.#writer.finishImport(this.#source.providerId))
  }

  streamAllKinds(
    onProgress?: (event: ImportProgressEvent) => void,
    onChannels?: (count: number) => Promise<void>,
  ) {
    return this.#run.step(() => this.#streaming(onProgress).importAllKinds(onChannels))
  }

  streamVodAndSeries(onProgress?: (event: ImportProgressEvent) => void, options?: LibraryOptions) {
    return this.#run.step(() => this.#streaming(onProgress).importVodAndSeries(options))
  }

  #streaming(onProgress?: (event: ImportProgressEvent) => void) {
    return new TvStreamingImport(this.#categories, {
      ...this.#source,
      client: this.#client,
      writer: this.#writer,
      onProgress: report(onProgress),
      signal: this.#run.signal,
      clock: this.#clock,
    })
  }

  [Symbol.dispose]() {
    this.#run[Symbol.dispose]()
  }
}

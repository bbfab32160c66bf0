import { rm } from 'node:fs/promises'
import { RpcTarget } from 'capnweb'
import { type StreamItem, textOf } from '../../core/catalogue'
import type { Clock } from '../../core/clock'
import { categoryNamesById } from '../../core/titles/extras'
import type { StreamCounts } from '../data/api'
import type { CatalogueWriter } from '../data/catalogueWriter'
import type { AccountImport, ImportedKind, ImportProgressEvent } from './api'
import { ImportRun } from './ImportRun'
import { itemsOfFile } from './listItems'
import { report, reportSometimes } from './progress'
import { TvStreamingImport } from './TvStreamingImport'
import { type XtreamCategories, XtreamClient } from './XtreamClient'
import { xtreamItemReader } from './xtreamItems'

export interface AccountSource {
  providerId: number
  server: string
  /** What is stored of the provider when the import begins. */
  stored: StreamCounts
}

export interface ImportTools {
  writer: CatalogueWriter
  temporaryDir: string
  /** Called when the import was dropped and nothing of it runs any more. */
  onEnd: () => void
  clock?: Clock
}

/** Channels first: they make the list usable. */
const kindsInOrder: ImportedKind[] = ['live', 'series', 'movie']

export class XtreamImport extends RpcTarget implements AccountImport {
  readonly #providerId: number
  readonly #writer: CatalogueWriter
  readonly #clock?: Clock
  readonly #run: ImportRun
  readonly #client: XtreamClient
  readonly #stored: StreamCounts
  #categories: XtreamCategories = { live: [], movie: [], series: [] }
  /** Files with what was downloaded and not yet parsed. */
  readonly #downloads = new Map<ImportedKind, string>()
  readonly #parsed = new Map<ImportedKind, StreamItem[]>()

  constructor(
    { providerId, server, stored }: AccountSource,
    { writer, temporaryDir, onEnd, clock }: ImportTools,
  ) {
    super()
    this.#providerId = providerId
    this.#writer = writer
    this.#clock = clock
    this.#stored = { ...stored }
    this.#run = new ImportRun(async () => {
      for (const kind of this.#downloads.keys()) await this.#forgetDownload(kind)
      onEnd()
    })
    this.#client = new XtreamClient({ providerId, server, temporaryDir, signal: this.#run.signal })
  }

  authenticate() {
    return this.#run.step(() =>
      this.#client.authenticate().catch(error => {
        // Only the message of an error crosses, so it has to say all.
        throw new Error(String(error))
      }),
    )
  }

  fetchCategories() {
    return this.#run.step(async () => {
      this.#categories = await this.#client.fetchAllCategories()
    })
  }

  download(kind: ImportedKind, onBytes?: (received: number) => void) {
    return this.#run.step(async () => {
      const file = await this.#client.fetchListToFile(kind, reportSometimes(onBytes))
      this.#downloads.set(kind, file)
    })
  }

  parse(kind: ImportedKind) {
    return this.#run.step(async () => {
      const file = this.#downloads.get(kind)
      if (!file) return 0
      try {
        const groups = categoryNamesById(this.#categories[kind])
        const source = { providerId: this.#providerId, kind, streamBase: this.#client.serverBase, groups }
        const items = await itemsOfFile(file, xtreamItemReader(source))
        this.#parsed.set(kind, items)
        return items.length
      } finally {
        await this.#forgetDownload(kind)
      }
    })
  }

  async #forgetDownload(kind: ImportedKind) {
    const file = this.#downloads.get(kind)
    this.#downloads.delete(kind)
    if (file) await rm(file, { force: true }).catch(() => {})
  }

  store(kind: ImportedKind) {
    return this.#run.step(async () => {
      const items = this.#parsed.get(kind)
      this.#parsed.delete(kind)
      if (!items?.length) return
      await this.#writer.writeStreamsCheckpoint(this.#providerId, items, kind)
      await this.#storeGroups(kind, items)
    })
  }

  finish() {
    return this.#run.step(() => this.#writer.finishImport(this.#providerId))
  }

  replaceCatalogue() {
    return this.#run.step(async () => {
      const items = kindsInOrder.flatMap(kind => this.#parsed.get(kind) ?? [])
      await this.#writer.replaceStreamsForProvider(this.#providerId, items)
      for (const [kind, ofKind] of this.#parsed) await this.#storeGroups(kind, ofKind)
      this.#parsed.clear()
      return this.#writer.finishImport(this.#providerId)
    })
  }

  /** The groups that the account lists, and those that only its items name. */
  #storeGroups(kind: ImportedKind, items: StreamItem[]) {
    const names = new Set(categoryNames(this.#categories[kind]))
    for (const { categoryName } of items) if (categoryName.trim()) names.add(categoryName.trim())
    return this.#writer.replaceCategoriesForProvider(this.#providerId, kind, names)
  }

  streamAllKinds(onProgress?: (event: ImportProgressEvent) => void) {
    return this.#run.step(() => this.#streaming(onProgress).importAllKinds())
  }

  streamVodAndSeries(onProgress?: (event: ImportProgressEvent) => void, options?: { liveDone?: boolean }) {
    return this.#run.step(() => this.#streaming(onProgress).importVodAndSeries(options))
  }

  #streaming(onProgress?: (event: ImportProgressEvent) => void) {
    return new TvStreamingImport(this.#categories, {
      client: this.#client,
      providerId: this.#providerId,
      writer: this.#writer,
      stored: this.#stored,
      onProgress: report(onProgress),
      signal: this.#run.signal,
      clock: this.#clock,
    })
  }

  [Symbol.dispose]() {
    this.#run[Symbol.dispose]()
  }
}

/** Without doubles, in the order of the alphabet. */
function categoryNames(categories: unknown[]): string[] {
  const named = categories as ({ category_name?: unknown } | null)[]
  const names = new Set(named.map(category => textOf(category?.category_name ?? null).trim()).filter(Boolean))
  return [...names]
    .map(name => [name.toLowerCase(), name] as const)
    .sort(([a], [b]) => (a < b ? -1 : a > b ? 1 : 0))
    .map(([, name]) => name)
}

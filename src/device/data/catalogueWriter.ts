import type { StreamItem, StreamType } from '../../core/catalogue'

/**
 * What the import thread writes with, over a connection of its own. Every write is a short turn, so that searches and
 * progress saves of the database thread come in between. Stored items get their `id`.
 */
export interface CatalogueWriter {
  /** Replaces the whole catalogue of a provider. A failure leaves the old one. Answers how many items were written. */
  replaceStreamsForProvider(
    providerId: number,
    items: StreamItem[],
    onProgress?: (stored: number, total: number) => void,
  ): Promise<number>
  /** Replaces one kind; no items: nothing changes. A failure leaves the old items. */
  writeStreamsCheckpoint(providerId: number, items: StreamItem[], type: StreamType): Promise<void>
  /** Replaces one kind while its items arrive. */
  replaceKind(providerId: number, type: StreamType): KindReplacement

  replaceCategoriesForProvider(providerId: number, type: StreamType, names: Iterable<string>): void
  mergeCategoriesForProvider(providerId: number, type: StreamType, names: Iterable<string>): void
  /**
   * After the last kind, before the import reports its end: channel count, group names and title index of the provider.
   * Answers the number of its items.
   */
  finishImport(providerId: number): Promise<number>
  close(): void
}

/** Old items are shown until `finish`; without it, or without new items, they stay. */
export interface KindReplacement {
  put(items: StreamItem[]): Promise<void>
  /** How many items were put. */
  readonly written: number
  finish(): Promise<void>
  /** Drops what was put. */
  discard(): Promise<void>
}

import { type StreamItem, type StreamType, streamTypes } from '../../core/catalog'
import { CatalogReplacement } from './catalogReplacement'
import { Connection, type StoreOptions } from './connection'
import type { ItemKeeper } from './FollowedItems'
import { GroupNameCache } from './groupNameCache'
import * as groups from './groups'
import { log } from './log'
import { deleteRetiredStreams } from './retiredStreams'
import { countStreamsByType } from './streams'

/**
 * Writes the items of an import, in the import's thread and over its own connection. Writes are short, so that the
 * database thread can save watch progress in between; searches and pages are never blocked. Stored items get their
 * `id`.
 */
export class CatalogWriter {
  readonly #connection: Connection
  readonly #documents: string
  readonly #keeper?: ItemKeeper
  #remaining: Promise<unknown> = Promise.resolve()

  /**
   * Takes the `storeOptions` of the opened `LocalDatabase`. After each import, `keeper` receives the new addresses of
   * the items that it stores data about.
   */
  constructor(options: StoreOptions, keeper?: ItemKeeper) {
    this.#connection = new Connection(options)
    this.#keeper = keeper
    this.#documents = options.documents
  }

  /** Starts to replace the provider's items of one kind. */
  replaceKind(providerId: number, type: StreamType): ArrivingItems {
    return this.#replaceWhileArriving(providerId, [type])
  }

  /** Starts to replace all items of the provider. */
  replaceCatalog(providerId: number): ArrivingItems {
    return this.#replaceWhileArriving(providerId, streamTypes)
  }

  #replaceWhileArriving(providerId: number, types: readonly StreamType[]): ArrivingItems {
    const keeper = this.#keeper
    const replacement = new CatalogReplacement(this.#connection, { providerId, types, keeper })
    return {
      get written() {
        return replacement.written
      },
      put: items => replacement.put(items),
      finish: async () => {
        if (!replacement.written) return replacement.discard()
        await replacement.finish()
        this.#clearOldItems()
      },
      discard: () => replacement.discard(),
    }
  }

  replaceCategoriesForProvider(providerId: number, type: StreamType, names: Iterable<string>) {
    return groups.replaceCategoriesForProvider(this.#connection, providerId, type, names)
  }

  /**
   * Updates the provider's item count and the group names cached on disk, and returns the count. Call this after the
   * last kind, before reporting the end of the import.
   */
  async finishImport(providerId: number): Promise<number> {
    const counts = countStreamsByType(this.#connection, providerId)
    const total = counts.live + counts.movie + counts.series
    await this.#connection.writeTxn(() =>
      this.#connection.run(
        'UPDATE IptvProvider SET channelCount = ?, lastUpdated = ? WHERE id = ?',
        total,
        this.#connection.clock.now(),
        providerId,
      ),
    )
    const names = new GroupNameCache(this.#documents)
    names.readFrom(this.#connection, providerId)
    await names.save(providerId)
    return total
  }

  /** Resolves when the background clean-up, which imports don't wait for, has finished. */
  async settled() {
    await this.#remaining
  }

  async close() {
    await this.settled()
    this.#connection.close()
  }

  /** The old rows are no longer visible, so they are deleted in the background. */
  #clearOldItems() {
    this.#afterwards(() => deleteRetiredStreams(this.#connection))
  }

  #afterwards(work: () => Promise<unknown>) {
    this.#remaining = this.#remaining
      .then(work)
      .catch(error => log(`clean-up postponed until the next start: ${error}`))
  }
}

/**
 * New items on their way into the store. `finish` shows them instead of the old ones. The old ones stay if `finish` is
 * never called, or if `put` received no items.
 */
export interface ArrivingItems {
  put(items: readonly StreamItem[]): Promise<void>
  /** How many items were passed to `put`. */
  readonly written: number
  finish(): Promise<void>
  /** Deletes the items passed to `put`, unless they are already shown. */
  discard(): Promise<void>
}

import type { StreamItem, StreamType } from '../../core/catalog'
import { ImportError } from '../../core/sources/importProblems'
import type { Connection } from './connection'
import { EditionWriter, type PreparedItems, storePrepared } from './editionWriter'
import { FollowedItems, type ItemKeeper } from './FollowedItems'
import { log } from './log'
import { deleteRetiredStreams } from './retiredStreams'
import { refuseOnFullDisk, refuseTooMuch } from './room'
import { isCorruptStoreError, isDatabaseFullError } from './storeErrors'

interface ReplacementOptions {
  providerId: number
  types: readonly StreamType[]
  keeper?: ItemKeeper
}

/**
 * Writes a provider's new items of some kinds next to the old ones, and switches to all of them in one step at the end.
 * The old ones stay until then, whatever happens: if the new ones don't fit, they are refused.
 */
export class CatalogReplacement {
  written = 0
  readonly #connection: Connection
  readonly #providerId: number
  readonly #types: readonly StreamType[]
  readonly #keeper?: ItemKeeper
  #editions?: Map<StreamType, EditionWriter>
  readonly #followed: FollowedItems
  #isShown = false

  constructor(connection: Connection, { providerId, types, keeper }: ReplacementOptions) {
    this.#connection = connection
    this.#providerId = providerId
    this.#types = types
    this.#keeper = keeper
    this.#followed = new FollowedItems(connection, providerId, types)
  }

  /** Stores new items in batches, and sets their `id`. */
  async put(items: readonly StreamItem[]) {
    const batchSize = this.#connection.isTvDevice ? 2000 : 8000
    for (let start = 0; start < items.length; start += batchSize) {
      refuseOnFullDisk(this.#connection)
      const editions = await this.#openEditions()
      const batch = items.slice(start, start + batchSize)
      // Prepares the rows outside the transaction, so that other writers get their turn.
      const prepared: PreparedItems = { groups: [], rows: [] }
      for (const item of batch) {
        const edition = editions.get(item.type) ?? editions.get(this.#types[0]!)!
        edition.prepare(item, prepared)
      }
      await this.#store(() => storePrepared(this.#connection, prepared))
      for (const [i, item] of batch.entries()) {
        item.id = prepared.rows[i]![0] as number
        this.#followed.meet(item)
      }
      this.written += batch.length
      await new Promise(setImmediate)
    }
  }

  /** Switches to the new items and retires the old ones. */
  async finish() {
    await this.#openEditions()
    if (this.#isShown) return
    await this.#show()
  }

  /** Drops the new items unless they are already shown. */
  async discard() {
    if (!this.#editions || this.#isShown) return
    await this.#connection.writePatiently(() => this.#retire(this.#ids()))
  }

  async #openEditions() {
    if (!this.#editions) this.#followed.begin(await this.#keptItems())
    this.#editions ??= await this.#connection.writeTxn(
      () =>
        new Map(this.#types.map(type => [type, new EditionWriter(this.#connection, this.#providerId, type)])),
    )
    return this.#editions
  }

  async #store(action: () => void): Promise<void> {
    try {
      await this.#connection.writeTxn(action)
    } catch (error) {
      if (!isDatabaseFullError(error)) throw error
      // Frees the space of earlier imports, but never deletes items that are shown, even if the new ones don't fit.
      if (await deleteRetiredStreams(this.#connection)) return this.#store(action)
      throw new ImportError('storeFull', 'The store has no room for the new items.', { cause: error })
    }
  }

  async #show() {
    const editions = this.#ids()
    const kept = await this.#keptItems()
    const show = () => {
      const isThere = this.#connection.get('SELECT 1 FROM IptvProvider WHERE id = ?', this.#providerId)
      if (!isThere) throw new Error(`The provider ${this.#providerId} was deleted during its import.`)
      const old = this.#connection.all<{ id: number }>(
        `SELECT id FROM Edition WHERE providerId = ? AND state = 'current'
         AND type IN (SELECT type FROM Edition WHERE id IN (SELECT value FROM json_each(?)))`,
        this.#providerId,
        JSON.stringify(editions),
      )
      const replaced = old.map(edition => edition.id)
      this.#retire(replaced)
      for (const id of editions) {
        const sql = `UPDATE Edition SET state = 'current' WHERE id = ? AND state = 'written'`
        // If the database thread restarted during the import, it retired these editions as leftovers of a killed
        // import.
        if (!this.#connection.run(sql, id).changes)
          throw new Error('The new items were dropped during their import.')
      }
      refuseTooMuch(this.#connection)
      return this.#followed.follow(replaced, editions, kept)
    }
    const moves = await this.#connection.writeTxn(show).catch(error => {
      // Damaged old items mustn't stop the import, because it replaces them.
      if (!isCorruptStoreError(error)) throw error
      this.#followed.isOldListDamaged = true
      return this.#connection.writeTxn(show)
    })
    this.#isShown = true
    await this.#keeper
      ?.follow(this.#providerId, moves)
      .catch(error => log(`downloads could not follow the new items: ${error}`))
  }

  /** Reads which items have downloads. If that fails, the import continues, and the next import catches up. */
  async #keptItems() {
    try {
      return (await this.#keeper?.itemsOf(this.#providerId)) ?? []
    } catch (error) {
      log(`downloaded items could not be read: ${error}`)
      return []
    }
  }

  #ids() {
    return Array.from(this.#editions!.values(), edition => edition.id)
  }

  #retire(editions: number[]) {
    for (const id of editions) this.#connection.run(`UPDATE Edition SET state = 'retired' WHERE id = ?`, id)
  }
}

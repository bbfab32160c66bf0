import { placeInList } from '../../core/addresses/accounts'
import type { StreamExtras } from '../../core/catalog'
import { type Clock, SingleTimer } from '../../core/clock'
import { isJsonObject } from '../../core/json'
import { readIfThere, StateFile } from '../platform/files'

const mostKept = 5000
/** Browsing a list adds details of one item after another, so they are written in batches. */
const writeAfterMs = 5000

/**
 * Keeps details found out about items, such as a film's mood, because every import creates new rows without them. The
 * key is `placeInList`, the part of an item's address that stays the same when the provider moves to another server.
 */
export class KeptExtras {
  readonly #known: Promise<Map<string, StreamExtras>>
  readonly #file: StateFile
  readonly #nextWrite: SingleTimer
  #toWrite = new Map<string, StreamExtras>()

  constructor(path: string, clock: Clock) {
    this.#nextWrite = new SingleTimer(clock)
    this.#known = readExtras(path).then(known => (this.#toWrite = known))
    this.#file = new StateFile(path, () => JSON.stringify([...this.#toWrite]))
  }

  async get(key: string): Promise<StreamExtras | undefined> {
    return (await this.#known).get(placeInList(key))
  }

  /** Stores the details of an item. Drops the oldest entry if there are too many. */
  async keep(key: string, extras: StreamExtras) {
    const known = await this.#known
    known.delete(placeInList(key))
    known.set(placeInList(key), extras)
    if (known.size > mostKept) known.delete(known.keys().next().value!)
    this.#nextWrite.start(writeAfterMs, () => void this.#file.save().catch(() => {}))
  }

  /** Resolves when everything is on disk. */
  flush(): Promise<void> {
    if (!this.#nextWrite.isRunning) return this.#file.flush()
    this.#nextWrite.stop()
    return this.#file.save()
  }
}

async function readExtras(path: string): Promise<Map<string, StreamExtras>> {
  try {
    const entries: unknown = JSON.parse(String((await readIfThere(path)) ?? '[]'))
    const isEntry = (entry: unknown): entry is [string, StreamExtras] =>
      Array.isArray(entry) && typeof entry[0] === 'string' && isJsonObject(entry[1])
    return new Map(
      Array.isArray(entries)
        ? entries.filter(isEntry).map(([key, extras]) => [placeInList(key), extras])
        : [],
    )
  } catch {
    // Starts empty, because all of these details can be found out again.
    return new Map()
  }
}

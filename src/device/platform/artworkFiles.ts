import { createHash } from 'node:crypto'
import { mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

export interface ArtworkLimits {
  files: number
  /** A picture older than this is still shown, while it is fetched again in the background. */
  staleAfterMs: number
}

/** The name of a picture's file. */
export const artworkKey = (address: string, width: number) =>
  createHash('sha1').update(`${width} ${address}`).digest('hex')

const emptiedMark = 'emptied'

/** Scaled pictures on disk. If there are too many, the least recently used ones are deleted. */
export class ArtworkFiles {
  #folder: string
  #limits: ArtworkLimits
  /** When each picture was fetched, least recently used first. */
  #fetchedAt = new Map<string, number>()
  #emptiedAt = 0
  #opened?: Promise<void>

  constructor(folder: string, limits: ArtworkLimits) {
    this.#folder = folder
    this.#limits = limits
  }

  /** When the picture was fetched; undefined if it isn't stored. Counts as a use of the picture. */
  async find(key: string): Promise<number | undefined> {
    await this.#open()
    const fetchedAt = this.#fetchedAt.get(key)
    if (fetchedAt !== undefined) this.#use(key, fetchedAt)
    return fetchedAt
  }

  /** Whether a picture fetched at that time may still be shown without checking its source. */
  async isFresh(fetchedAt: number): Promise<boolean> {
    await this.#open()
    const age = Date.now() - fetchedAt
    return fetchedAt >= this.#emptiedAt && age >= 0 && age < this.#limits.staleAfterMs
  }

  /** The picture's content; undefined if something else has deleted the file. */
  async read(key: string): Promise<Buffer | undefined> {
    return readFile(this.path(key)).catch(() => {
      this.#fetchedAt.delete(key)
      return undefined
    })
  }

  /** Registers a picture that has been written to its `path`. */
  async add(key: string, fetchedAt: number): Promise<void> {
    // The cache was emptied while this picture was loading, so the picture must not come back.
    if (fetchedAt < this.#emptiedAt) return this.#delete(key)
    this.#use(key, fetchedAt)
    await this.#dropSurplus()
  }

  path(key: string) {
    return join(this.#folder, key)
  }

  async empty(): Promise<void> {
    await this.#open()
    const keys = [...this.#fetchedAt.keys()]
    this.#fetchedAt.clear()
    await this.#markEmptied()
    await Promise.all(keys.map(key => this.#delete(key)))
  }

  #open() {
    this.#opened ??= this.#readFolder().catch(error => {
      this.#opened = undefined
      throw error
    })
    return this.#opened
  }

  async #readFolder() {
    await mkdir(this.#folder, { recursive: true, mode: 0o700 })
    const found: [key: string, fetchedAt: number][] = []
    for (const name of await readdir(this.#folder)) {
      const { mtimeMs, size } = await stat(this.path(name))
      if (name === emptiedMark) this.#emptiedAt = Math.floor(mtimeMs)
      else if (size > 0 && !name.endsWith('.tmp')) found.push([name, Math.floor(mtimeMs)])
      else await this.#delete(name)
    }
    this.#fetchedAt = new Map(found.sort(([, one], [, other]) => one - other))
    if (!this.#emptiedAt) await this.#markEmptied()
    await this.#dropSurplus()
  }

  async #markEmptied() {
    this.#emptiedAt = Date.now()
    await writeFile(this.path(emptiedMark), '')
  }

  #use(key: string, fetchedAt: number) {
    this.#fetchedAt.delete(key)
    this.#fetchedAt.set(key, fetchedAt)
  }

  async #dropSurplus() {
    const surplus = [...this.#fetchedAt.keys()].slice(
      0,
      Math.max(0, this.#fetchedAt.size - this.#limits.files),
    )
    for (const key of surplus) this.#fetchedAt.delete(key)
    await Promise.all(surplus.map(key => this.#delete(key)))
  }

  #delete(name: string) {
    return rm(this.path(name), { force: true })
  }
}

import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { deserialize, serialize } from 'node:v8'
import type { TitleKind } from '../../core/catalogue'
import { readIfThere, replaceFile } from '../platform/files'
import { log } from './log'
import type { TitleTable } from './titleTable'

export type TitleTables = Record<TitleKind, TitleTable>

/** Grows with every change of what a table is made of. */
const format = 1

/** Keeps the title tables of each provider for the next start. It never fails: without its files they are made anew. */
export class TitleTableFile {
  readonly #folder: string
  #writing: Promise<void> = Promise.resolve()

  constructor(folder: string) {
    this.#folder = folder
  }

  /** Nothing when the tables on disk are of another catalogue. */
  async read(providerId: number, catalogue: string): Promise<TitleTables | undefined> {
    try {
      const content = await readIfThere(this.#fileOf(providerId))
      const stored = content && deserialize(content)
      return stored?.format === format && stored.catalogue === catalogue ? stored.tables : undefined
    } catch (error) {
      log(`⚠️ titles of provider ${providerId} are prepared anew: ${error}`)
    }
  }

  write(providerId: number, catalogue: string, tables: TitleTables): Promise<void> {
    return this.#next(() => replaceFile(this.#fileOf(providerId), serialize({ format, catalogue, tables })))
  }

  remove(providerId: number): Promise<void> {
    return this.#next(() => rm(this.#fileOf(providerId), { force: true }))
  }

  #next(change: () => Promise<void>) {
    this.#writing = this.#writing.then(change).catch(error => log(`⚠️ prepared titles: ${error}`))
    return this.#writing
  }

  #fileOf(providerId: number) {
    return join(this.#folder, `title_table_${providerId}.bin`)
  }
}

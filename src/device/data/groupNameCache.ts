import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { compareIgnoreCase, type StreamType, streamTypes } from '../../core/catalog'
import { replaceFile } from '../platform/files'
import type { Connection } from './connection'
import { groupNamesOfItems } from './groups'
import { log } from './log'

/**
 * Caches the group names of each provider and kind, in memory and in a file: one list of all groups, and one without
 * those that only contain adult items. The second is part of the file's format; the player itself doesn't read it.
 */
export class GroupNameCache {
  readonly #folder: string
  readonly #names = new Map<string, string[]>()

  constructor(folder: string) {
    this.#folder = folder
  }

  get(providerId: number, type: StreamType): string[] | undefined {
    return this.#names.get(cacheKey(providerId, type, false))
  }

  set(providerId: number, type: StreamType, names: string[]) {
    this.#names.set(cacheKey(providerId, type, false), names)
  }

  readFrom(connection: Connection, providerId: number) {
    for (const type of ['live', 'movie', 'series'] as const) {
      for (const excludeAdult of [false, true]) {
        const names = groupNamesOfItems(connection, providerId, type, { excludeAdult })
        this.#names.set(cacheKey(providerId, type, excludeAdult), names.sort(compareIgnoreCase))
      }
    }
  }

  invalidate(providerId: number, type?: StreamType) {
    const start = type ? `${providerId}|${streamTypes.indexOf(type)}|` : `${providerId}|`
    for (const key of this.#names.keys()) if (key.startsWith(start)) this.#names.delete(key)
  }

  clear() {
    this.#names.clear()
  }

  /**
   * Writes the provider's group names to its file. Errors are only logged: without the file, the names are read from
   * the store.
   */
  async save(providerId: number) {
    const own = [...this.#names].filter(([key]) => key.startsWith(`${providerId}|`))
    await replaceFile(this.#file(providerId), JSON.stringify(Object.fromEntries(own))).catch(error =>
      log(`⚠️ persistCategoryCache failed: ${error}`),
    )
  }

  async restore(providerId: number) {
    try {
      const stored: unknown = JSON.parse(await readFile(this.#file(providerId), 'utf8'))
      for (const [key, names] of Object.entries(stored as Record<string, unknown>)) {
        if (!Array.isArray(names) || names.some(name => typeof name !== 'string'))
          throw new Error(`"${key}" is not a list of names`)
        if (key.startsWith(`${providerId}|`)) this.#names.set(key, names)
      }
    } catch (error) {
      if ((error as { code?: string }).code !== 'ENOENT')
        log(`⚠️ restoreCategoryCacheForProvider failed: ${error}`)
    }
  }

  async remove(providerId: number) {
    this.invalidate(providerId)
    await rm(this.#file(providerId), { force: true })
  }

  #file(providerId: number) {
    return join(this.#folder, `cat_cache_${providerId}.json`)
  }
}

function cacheKey(providerId: number, type: StreamType, excludeAdult: boolean) {
  return `${providerId}|${streamTypes.indexOf(type)}|${excludeAdult}`
}

import type { StreamItem } from '../../core/catalog'
import { copiesOfTitle } from '../../core/titles/copies'
import type { TitleLookup } from './api'
import type { Connection } from './connection'
import { currentEdition, currentEditionsOfType } from './editions'
import { groupKey } from './streamRows'
import { getStreamsByIds } from './streams'
import { hasTitleKeys, itemsThatMayMean, renewTitleKeys } from './titleKeys'

/** Playlists hold each episode of a series as a copy of it. */
const mostCopies = 60

type Candidate = Pick<StreamItem, 'id' | 'name' | 'qualityTag' | 'resolution' | 'additionalInfoJson'> & {
  groupKey: string
}

/** From titles to the user's own items. */
export class Titles {
  readonly #connection: Connection
  readonly #renewals = new Map<number, Promise<void>>()

  constructor(connection: Connection) {
    this.#connection = connection
  }

  /** For each title its copies, best first. All titles share their reads. */
  async match({ providerId, type, titles, groups, most = mostCopies }: TitleLookup): Promise<StreamItem[][]> {
    const edition = currentEdition(this.#connection, providerId, type)
    if (edition === undefined) return titles.map(() => [])
    await this.#prepare(edition)
    const found = titles.map(title => itemsThatMayMean(this.#connection, edition, title, most))
    const candidates = this.#candidates(new Set(found.flat()), groups)
    const copies = titles.map((title, i) => {
      const known = found[i]!.flatMap(id => candidates.get(id) ?? [])
      return copiesOfTitle(title, known).slice(0, most)
    })
    const ids = new Set(copies.flat().map(({ id }) => id))
    const items = new Map(getStreamsByIds(this.#connection, [...ids]).map(item => [item.id, item]))
    return copies.map(best => best.flatMap(({ id }) => items.get(id) ?? []))
  }

  async best(lookup: TitleLookup): Promise<(StreamItem | null)[]> {
    const matches = await this.match({ ...lookup, most: 1 })
    return matches.map(([best]) => best ?? null)
  }

  /** For lists that are older than the way in which names are read. Who asks for a title of theirs waits for it. */
  async prepareAll() {
    for (const type of ['movie', 'series'] as const)
      for (const edition of currentEditionsOfType(this.#connection, type)) await this.#prepare(edition)
  }

  async #prepare(edition: number) {
    if (hasTitleKeys(this.#connection, edition)) return
    let renewal = this.#renewals.get(edition)
    if (!renewal) {
      renewal = renewTitleKeys(this.#connection, edition).finally(() => this.#renewals.delete(edition))
      this.#renewals.set(edition, renewal)
    }
    await renewal
  }

  /** Only what ranks them: most are not the best. */
  #candidates(ids: ReadonlySet<number>, groups?: readonly string[]): Map<number, Candidate> {
    const sql = `SELECT StreamItem.id, StreamItem.name, qualityTag, resolution, additionalInfoJson,
        StreamGroup.key AS groupKey
      FROM StreamItem CROSS JOIN StreamGroup ON StreamGroup.id = groupId
      WHERE StreamItem.id IN (SELECT value FROM json_each(?))`
    const wanted = groups && new Set(groups.map(groupKey))
    const found = this.#connection.all<Candidate>(sql, JSON.stringify([...ids]))
    const candidates = wanted ? found.filter(candidate => wanted.has(candidate.groupKey)) : found
    return new Map(candidates.map(candidate => [candidate.id, candidate]))
  }
}

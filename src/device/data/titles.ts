import { type StreamItem, streamItemKeys, type TitleKind } from '../../core/catalog'
import { sleep } from '../../core/clock'
import { filterItemsByQuery, rankMatches, searchItemsByName, type TitleMatch } from '../../core/titles/match'
import { searchTermsForTitle } from '../../core/titles/searchTerms'
import type { SectionSearch, TitleLookup } from './api'
import type { Connection } from './connection'
import { currentEditions } from './editions'
import { groupKey } from './streamRows'
import { getStreamsByIds, searchStreamsByTerms } from './streams'
import { removeTitleIndex } from './titleIndex'
import { TitleMatcher } from './titleMatcher'
import { prepareTitleTables, removeTitleTables, type TitleTables } from './titleTableFile'

/** A title like "Love" is in thousands of others: of those only the most similar are looked at. */
const mostCopies = 60
const mostRivals = 20
const hitsPerTerm = 100
const titlesPerTurn = 10
const searchPatienceMs = 300

type Matchers = Record<TitleKind, TitleMatcher>

type Candidate = Pick<StreamItem, 'id' | 'name' | 'qualityTag' | 'resolution'> & { groupKey: string }

export type PrepareTables = (providerId: number) => Promise<TitleTables>

/** From titles to the user's own items. All titles of a catalog are in memory for it. */
export class Titles {
  readonly #connection: Connection
  readonly #documents: string
  readonly #prepareTables: PrepareTables
  /** Of one provider: all lookups are for the active one. */
  #prepared?: { providerId: number; editions: string; matchers: Promise<Matchers> }
  /** One at a time: they share a file. */
  #preparing: Promise<unknown> = Promise.resolve()

  constructor(connection: Connection, documents: string, prepareTables?: PrepareTables) {
    this.#connection = connection
    this.#documents = documents
    this.#prepareTables = prepareTables ?? (id => prepareTitleTables(connection, documents, id))
  }

  /** For each title the items that match it, best first. */
  match(lookup: TitleLookup): Promise<StreamItem[][]> {
    return this.#match(lookup, mostCopies)
  }

  async best(lookup: TitleLookup): Promise<(StreamItem | null)[]> {
    const matches = await this.#match(lookup, mostRivals, 1)
    return matches.map(([best]) => best ?? null)
  }

  /** What a search field shows: the titles that are meant, else all names that contain the text. */
  async searchSection({
    providerId,
    type,
    search,
    limit,
    favoriteKeys,
  }: SectionSearch): Promise<StreamItem[]> {
    const query = search.trim()
    if (!query || type === 'unknown') return []
    const wanted = new Set(favoriteKeys)
    const found = await this.#search(query, providerId, type, wanted.size ? undefined : limit)
    const shown = wanted.size
      ? found.filter(item => streamItemKeys(item).some(key => wanted.has(key)))
      : found
    return shown.slice(0, limit)
  }

  /** Worth doing before the first lookup. */
  prepare(providerId: number): Promise<Matchers> {
    const editions = currentEditions(this.#connection, providerId).join()
    const known = this.#prepared
    if (known?.providerId === providerId && known.editions === editions) return known.matchers
    const prepared = { providerId, editions, matchers: this.#openMatchers(providerId) }
    this.#prepared = prepared
    prepared.matchers.catch(() => {
      if (this.#prepared === prepared) this.#prepared = undefined
    })
    return prepared.matchers
  }

  async remove(providerId: number) {
    if (this.#prepared?.providerId === providerId) this.#prepared = undefined
    await removeTitleTables(this.#documents, providerId)
    await removeTitleIndex(this.#documents, providerId)
  }

  async #openMatchers(providerId: number): Promise<Matchers> {
    const tables = this.#preparing.then(() => this.#prepareTables(providerId))
    this.#preparing = tables.catch(() => {})
    const { movie, series } = await tables
    return { movie: new TitleMatcher('movie', movie), series: new TitleMatcher('series', series) }
  }

  /** All titles share their reads. `most` is how many of the similar items of a title are looked at. */
  async #match({ providerId, type, titles, groups }: TitleLookup, most: number, answers = most) {
    const { [type]: matcher } = await this.prepare(providerId)
    // Who asks for certain groups may mean one of the less similar.
    const similar: TitleMatch<number>[][] = []
    for (const title of titles) {
      similar.push(matcher.similarTo(title, groups ? undefined : most))
      // Pages are asked for at the same time.
      if (similar.length % titlesPerTurn === 0) await new Promise(setImmediate)
    }
    const candidates = this.#candidates(new Set(similar.flat().map(({ item }) => item)), groups)
    const ranked = similar.map(matches => {
      const known = matches.flatMap(({ item, similarity }) => {
        const candidate = candidates.get(item)
        return candidate ? { item: candidate, similarity } : []
      })
      return rankMatches(type, known).slice(0, answers)
    })
    const ids = new Set(ranked.flat().map(({ id }) => id))
    const items = new Map(getStreamsByIds(this.#connection, [...ids]).map(item => [item.id, item]))
    return ranked.map(best => best.flatMap(({ id }) => items.get(id) ?? []))
  }

  /** Only what ranks them: most are not the best. */
  #candidates(ids: ReadonlySet<number>, groups?: readonly string[]): Map<number, Candidate> {
    const sql = `SELECT StreamItem.id, StreamItem.name, qualityTag, resolution, StreamGroup.key AS groupKey
      FROM StreamItem CROSS JOIN StreamGroup ON StreamGroup.id = groupId
      WHERE StreamItem.id IN (SELECT value FROM json_each(?))`
    const wanted = groups && new Set(groups.map(groupKey))
    const found = this.#connection.all<Candidate>(sql, JSON.stringify([...ids]))
    const candidates = wanted ? found.filter(candidate => wanted.has(candidate.groupKey)) : found
    return new Map(candidates.map(candidate => [candidate.id, candidate]))
  }

  /** Who types gets names that contain the text rather than nothing for some seconds. */
  #areSoonReady(providerId: number): Promise<boolean> {
    const ready = this.prepare(providerId).then(
      () => true,
      () => false,
    )
    return Promise.race([ready, sleep(this.#connection.clock, searchPatienceMs).then(() => false)])
  }

  async #search(
    query: string,
    providerId: number,
    type: 'live' | TitleKind,
    limit = Number.POSITIVE_INFINITY,
  ) {
    if (type !== 'live' && (await this.#areSoonReady(providerId))) {
      const [meant] = await this.#match(
        { providerId, type, titles: [query] },
        Number.POSITIVE_INFINITY,
        limit,
      )
      if (meant?.length) return meant
    }
    const hits = searchTermsForTitle(query, type).flatMap(term =>
      searchStreamsByTerms(this.#connection, { providerId, type, terms: [term], limit: hitsPerTerm }),
    )
    const candidates = [...new Map(hits.map(item => [item.id, item])).values()]
    return type === 'live'
      ? searchItemsByName(query, candidates)
      : filterItemsByQuery(query, candidates, type === 'series')
  }
}

import { type StreamItem, streamItemKeys, type TitleKind } from '../../core/catalogue'
import { filterItemsByQuery, rankMatches, searchItemsByName } from '../../core/titles/match'
import { searchTermsForTitle } from '../../core/titles/searchTerms'
import type { SectionSearch, TitleLookup } from './api'
import type { Connection } from './connection'
import { currentEditions } from './editions'
import { groupKey } from './streamRows'
import { countStreamsByType, getStreamById, getStreamsByIds, searchStreamsByTerms } from './streams'
import { readTitleIndex, removeTitleIndex, type TitleIndexEntry, titlesInStore } from './titleIndex'
import { TitleMatcher } from './titleMatcher'
import { TitleTableBuilder } from './titleTable'
import { TitleTableFile, type TitleTables } from './titleTableFile'

/** A title like "Love" is in thousands of others: of those only the most similar are looked at. */
const mostCopies = 60
const mostRivals = 20
const hitsPerTerm = 100

type Matchers = Record<TitleKind, TitleMatcher>

type Candidate = Pick<StreamItem, 'id' | 'name' | 'qualityTag' | 'resolution'> & { groupKey: string }

/** From titles to the user's own items. What it needs in memory is prepared once after each import. */
export class Titles {
  readonly #connection: Connection
  readonly #documents: string
  readonly #file: TitleTableFile
  /** Of one provider: all lookups are for the active one. */
  #prepared?: { catalogue: string; matchers: Promise<Matchers> }

  constructor(connection: Connection, documents: string) {
    this.#connection = connection
    this.#documents = documents
    this.#file = new TitleTableFile(documents)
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

  /**
   * Worth doing before the first lookup. After an import it takes a large catalogue a second or two, in short turns;
   * at the next start the result is read from its file.
   */
  prepare(providerId: number): Promise<Matchers> {
    const catalogue = this.#catalogueOf(providerId)
    if (this.#prepared?.catalogue === catalogue) return this.#prepared.matchers
    const prepared = { catalogue, matchers: this.#readMatchers(providerId, catalogue) }
    this.#prepared = prepared
    prepared.matchers.catch(() => {
      if (this.#prepared === prepared) this.#prepared = undefined
    })
    return prepared.matchers
  }

  async remove(providerId: number) {
    this.#prepared = undefined
    await Promise.all([this.#file.remove(providerId), removeTitleIndex(this.#documents, providerId)])
  }

  /** Names what is stored of a provider now. The time tells it from one of the same number in an earlier store. */
  #catalogueOf(providerId: number): string {
    const sql = 'SELECT createdAt FROM IptvProvider WHERE id = ?'
    const createdAt = this.#connection.get<{ createdAt: number }>(sql, providerId)?.createdAt
    return [providerId, createdAt, ...currentEditions(this.#connection, providerId)].join('/')
  }

  async #readMatchers(providerId: number, catalogue: string): Promise<Matchers> {
    const kept = await this.#file.read(providerId, catalogue)
    const tables = kept ?? (await this.#buildTables(providerId))
    if (!kept) void this.#file.write(providerId, catalogue, tables)
    return {
      movie: new TitleMatcher('movie', tables.movie),
      series: new TitleMatcher('series', tables.series),
    }
  }

  async #buildTables(providerId: number): Promise<TitleTables> {
    const builders = { movie: new TitleTableBuilder('movie'), series: new TitleTableBuilder('series') }
    for await (const titles of this.#titles(providerId)) {
      for (const { id, name, type } of titles)
        if (type === 'movie' || type === 'series') builders[type].add(id, name)
    }
    return { movie: await builders.movie.build(), series: await builders.series.build() }
  }

  /** The file saves reading the store, as long as it tells what the store holds. TV devices have none. */
  async *#titles(providerId: number): AsyncGenerator<TitleIndexEntry[]> {
    const filed = this.#connection.isTvDevice ? [] : await readTitleIndex(this.#documents, providerId)
    const { movie, series } = countStreamsByType(this.#connection, providerId)
    // Films come first and series last, and every import numbers its items anew.
    const ends = [filed[0], filed.at(-1)].map(entry => entry && getStreamById(this.#connection, entry.id))
    const isCurrent = filed.length === movie + series && ends.every(item => item?.providerId === providerId)
    yield* isCurrent ? inTurns(filed) : titlesInStore(this.#connection, providerId)
  }

  /** All titles share their reads. `most` is how many of the similar items of a title are looked at. */
  async #match({ providerId, type, titles, groups }: TitleLookup, most: number, answers = most) {
    const { [type]: matcher } = await this.prepare(providerId)
    // Who asks for certain groups may mean one of the less similar.
    const similar = titles.map(title => matcher.similarTo(title, groups ? undefined : most))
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

  async #search(
    query: string,
    providerId: number,
    type: 'live' | TitleKind,
    limit = Number.POSITIVE_INFINITY,
  ) {
    if (type !== 'live') {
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

async function* inTurns(titles: TitleIndexEntry[]) {
  for (let start = 0; start < titles.length; start += 1000) {
    yield titles.slice(start, start + 1000)
    await new Promise(setImmediate)
  }
}

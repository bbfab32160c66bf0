import { type StreamItem, streamItemKeys, type TitleKind } from '../../core/catalogue'
import { filterItemsByQuery, rankMatches, searchItemsByName, type TitleMatch } from '../../core/titles/match'
import { searchTermsForTitle } from '../../core/titles/searchTerms'
import type { SectionSearch, TitleLookup } from './api'
import type { Connection } from './connection'
import { currentEditions } from './editions'
import { groupKey } from './streamRows'
import { countStreamsByType, getStreamById, getStreamsByIds, searchStreamsByTerms } from './streams'
import { readTitleIndex, removeTitleIndex, type TitleIndexEntry, titlesInStore } from './titleIndex'
import { TitleMatcher } from './titleMatcher'

/** A title like "Love" is in thousands of others: of those only the most similar are looked at. */
const mostCopies = 60
const mostRivals = 20
const hitsPerTerm = 100

type Matchers = Record<TitleKind, TitleMatcher>

/** From titles to the user's own items. What it needs in memory is prepared once after each import. */
export class Titles {
  readonly #connection: Connection
  readonly #documents: string
  /** Of one provider: all lookups are for the active one. */
  #prepared?: { providerId: number; editions: string; matchers: Promise<Matchers> }

  constructor(connection: Connection, documents: string) {
    this.#connection = connection
    this.#documents = documents
  }

  /** For each title the items that match it, best first. */
  match(lookup: TitleLookup): Promise<StreamItem[][]> {
    return this.#match(lookup, mostCopies)
  }

  async best(lookup: TitleLookup): Promise<(StreamItem | null)[]> {
    const matches = await this.#match(lookup, mostRivals)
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
    const found = await this.#search(query, providerId, type)
    const wanted = new Set(favoriteKeys)
    const shown = wanted.size
      ? found.filter(item => streamItemKeys(item).some(key => wanted.has(key)))
      : found
    return shown.slice(0, limit)
  }

  /** Worth doing before the first lookup: a large catalogue takes a second or two, in short turns. */
  prepare(providerId: number): Promise<Matchers> {
    const editions = currentEditions(this.#connection, providerId).join()
    const known = this.#prepared
    if (known?.providerId === providerId && known.editions === editions) return known.matchers
    const prepared = { providerId, editions, matchers: this.#readTitles(providerId) }
    this.#prepared = prepared
    prepared.matchers.catch(() => {
      if (this.#prepared === prepared) this.#prepared = undefined
    })
    return prepared.matchers
  }

  async remove(providerId: number) {
    if (this.#prepared?.providerId === providerId) this.#prepared = undefined
    await removeTitleIndex(this.#documents, providerId)
  }

  async #readTitles(providerId: number): Promise<Matchers> {
    const matchers = { movie: new TitleMatcher('movie'), series: new TitleMatcher('series') }
    for await (const titles of this.#titles(providerId)) {
      for (const { id, name, type } of titles)
        if (type === 'movie' || type === 'series') matchers[type].add(id, name)
    }
    return matchers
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

  async #match({ providerId, type, titles, groups }: TitleLookup, most: number): Promise<StreamItem[][]> {
    const { [type]: matcher } = await this.prepare(providerId)
    if (!groups) return titles.map(title => this.#rank(type, matcher.similarTo(title).slice(0, most)))
    const wanted = new Set(groups.map(groupKey))
    const isWanted = (item: StreamItem) => wanted.has(groupKey(item.categoryName))
    return titles.map(title => this.#rank(type, matcher.similarTo(title)).filter(isWanted))
  }

  #rank(type: TitleKind, matches: TitleMatch<number>[]): StreamItem[] {
    const similarityOf = new Map(matches.map(({ item, similarity }) => [item, similarity]))
    const items = getStreamsByIds(this.#connection, [...similarityOf.keys()])
    return rankMatches(
      type,
      items.map(item => ({ item, similarity: similarityOf.get(item.id)! })),
    )
  }

  async #search(query: string, providerId: number, type: 'live' | TitleKind): Promise<StreamItem[]> {
    if (type !== 'live') {
      const { [type]: matcher } = await this.prepare(providerId)
      const meant = this.#rank(type, matcher.similarTo(query))
      if (meant.length) return meant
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

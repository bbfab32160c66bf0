import { type StreamItem, streamItemKeys } from '../../core/catalog'
import { filterItemsByQuery, searchItemsByName } from '../../core/titles/match'
import { searchTermsForTitle } from '../../core/titles/searchTerms'
import type { SectionSearch } from './api'
import type { Connection } from './connection'
import { searchStreamsByTerms } from './streams'

/** Some hold the words only by chance. */
const hitsPerTerm = 100

/** What a search field of a section shows: all names that contain the text. */
export function searchSection(
  connection: Connection,
  { providerId, type, search, limit, favoriteKeys }: SectionSearch,
) {
  const query = search.trim()
  if (!query || type === 'unknown') return []
  const hits = searchTermsForTitle(query, type).flatMap(term =>
    searchStreamsByTerms(connection, {
      providerId,
      type,
      terms: [term],
      limit: Math.max(limit, hitsPerTerm),
    }),
  )
  const candidates = [...new Map(hits.map(item => [item.id, item])).values()]
  const found: StreamItem[] =
    type === 'live'
      ? searchItemsByName(query, candidates)
      : filterItemsByQuery(query, candidates, type === 'series')
  const wanted = favoriteKeys && new Set(favoriteKeys)
  const shown = wanted ? found.filter(item => streamItemKeys(item).some(key => wanted.has(key))) : found
  return shown.slice(0, limit)
}

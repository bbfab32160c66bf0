import { additionalInfo, type StreamItem } from '../catalog'
import { readItem } from './copies'
import type { NameReading } from './readName'
import { withoutNumbers } from './sameTitle'

export interface TmdbQuery {
  title: string
  year?: number
  /** The device's language by default. */
  language?: string
}

/**
 * Languages in which to repeat a search: the service returns one name per language, but the names in lists come from
 * all over the world.
 */
const otherLanguages = ['en-US', 'es-MX']

/** Searches to try in order until a result fits, the most exact first. Results are compared with the whole name. */
export function tmdbQueries({ title, titleWithYear, year }: NameReading): TmdbQuery[] {
  const parts = title.split(/: | [-–|] /)
  const wider = [...parts.map(withoutNumbers), title.split(/\s+/).slice(0, 3).join(' ')]
  const queries: TmdbQuery[] = [
    { title, year },
    { title: titleWithYear ?? title },
    ...otherLanguages.map(language => ({ title, year, language })),
    ...wider.map(title => ({ title: title.trim(), year })),
  ]
  const different = new Map(queries.map(query => [JSON.stringify(query), query]))
  return [...different.values()].filter(query => query.title.length > 1 || query.title === title)
}

/** The titles that an item may have, in the order in which to search for them. */
export function titlesToLookFor(item: Pick<StreamItem, 'name' | 'additionalInfoJson'>): NameReading[] {
  const extras = additionalInfo(item)
  const names = [extras?.tmdb_title, extras?.title, item.name]
    .map(name => name?.trim())
    .filter(name => !!name)
  return [...new Set(names)].map(name => readItem({ ...item, name: name! }))
}

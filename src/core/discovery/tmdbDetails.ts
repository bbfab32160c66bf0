import type { TitleKind } from '../catalog'
import { fieldText, isJsonObject, type JsonObject } from '../json'
import { type KnownTitle, knownTitle } from '../titles/sameTitle'
import type { TmdbImageUrl } from './tmdbItem'

/** What the metadata service knows about a title. */
export interface TmdbDetails {
  title: string
  originalTitle: string
  /** In the device's language; empty if there is none. */
  overview: string
  /** "2019"; like the other strings, empty when unknown. */
  year: string
  /** Up to 10; undefined if nobody has voted yet. */
  voteAverage?: number
  /** 780 pixels wide. */
  posterUrl: string
  /** 1280 pixels wide. */
  backdropUrl: string
  /** In the largest size available. */
  fullBackdropUrl: string
  genres: { id?: number; name: string }[]
  /** Films only. */
  runtimeMinutes?: number
  /** Series only. */
  seasonCount?: number
  episodeCount?: number
}

/** Combines what was already known about a title with the service's details. */
export const titleWithDetails = ({ names, year }: KnownTitle, details?: TmdbDetails): KnownTitle => {
  const all = knownTitle([...names, details?.title, details?.originalTitle], details?.year)
  return { ...all, year: year ?? all.year }
}

/** Reads a title's details from the metadata service's response, in which numbers may be strings. */
export function tmdbDetailsOf(kind: TitleKind, record: JsonObject, imageUrl: TmdbImageUrl): TmdbDetails {
  const text = (name: string) => fieldText(record[name])
  const isMovie = kind === 'movie'
  const date = text(isMovie ? 'release_date' : 'first_air_date')
  const genres = Array.isArray(record.genres) ? record.genres : []
  return {
    title: text(isMovie ? 'title' : 'name'),
    originalTitle: text(isMovie ? 'original_title' : 'original_name'),
    overview: text('overview'),
    year: date.length >= 4 ? date.slice(0, 4) : '',
    voteAverage: numberIn(record.vote_average) || undefined,
    posterUrl: imageUrl('w780', record.poster_path),
    backdropUrl: imageUrl('w1280', record.backdrop_path),
    fullBackdropUrl: imageUrl('original', record.backdrop_path),
    genres: genres
      .filter(isJsonObject)
      .map(genre => ({ id: wholeNumberIn(genre.id), name: fieldText(genre.name) })),
    runtimeMinutes: wholeNumberIn(record.runtime) || undefined,
    seasonCount: wholeNumberIn(record.number_of_seasons),
    episodeCount: wholeNumberIn(record.number_of_episodes),
  }
}

function numberIn(value: unknown): number | undefined {
  const text = fieldText(value)
  const number = text ? Number(text) : Number.NaN
  return Number.isFinite(number) ? number : undefined
}

function wholeNumberIn(value: unknown): number | undefined {
  const number = numberIn(value)
  return Number.isInteger(number) ? number : undefined
}

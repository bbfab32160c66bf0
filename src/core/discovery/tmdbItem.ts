import { type TitleKind, textOf } from '../catalog'
import { isJsonObject } from '../json'
import { ratingText } from '../titles/ratingText'
import { type KnownTitle, knownTitle } from '../titles/sameTitle'

/** A title in one of the metadata service's lists. Every value is a string, empty if the service has none. */
export interface TmdbItem {
  id: string
  media_type: 'movie' | 'tv'
  title: string
  original_title: string
  /** Full address of a picture 500 pixels wide. */
  poster_path: string
  /** Full address of a picture 1280 pixels wide. */
  backdrop_path: string
  /** "2019-05-01"; films only. */
  release_date: string
  /** Series only. */
  first_air_date: string
  /** With one decimal: "7.3". */
  vote_average: string
  overview: string
}

/** Whether the title is a film or a series, in the player's own terms. */
export const kindOfTmdbItem = ({ media_type }: Pick<TmdbItem, 'media_type'>): TitleKind =>
  media_type === 'tv' ? 'series' : 'movie'

/** The metadata service's name for the kind, which is also part of its addresses. */
export const mediaTypeOf = (kind: TitleKind): TmdbItem['media_type'] => (kind === 'movie' ? 'movie' : 'tv')

/**
 * The names and year by which a title is looked up in the user's lists. All screens use this, so that they agree on
 * whether the user has the title.
 */
export const titleOfTmdbItem = ({
  title,
  original_title,
  release_date,
  first_air_date,
}: TmdbItem): KnownTitle => knownTitle([title, original_title], release_date || first_air_date)

export type TmdbImageSize = 'w300' | 'w500' | 'w780' | 'w1280' | 'original'

/** Turns the service's image paths into full addresses; an empty path stays empty. */
export type TmdbImageUrl = (size: TmdbImageSize, path: unknown) => string

export const tmdbImagesAt =
  (base: string): TmdbImageUrl =>
  (size, path) => {
    const text = textOf(path ?? null)
    return text && `${base}/t/p/${size}${text}`
  }

/** Reads a title from the metadata service's response. Throws if the record is invalid. */
export function tmdbItemOf(kind: TitleKind, record: unknown, imageUrl: TmdbImageUrl): TmdbItem {
  if (!isJsonObject(record)) throw new TypeError('A title is not an object')
  const text = (...names: string[]) =>
    textOf(names.map(name => record[name]).find(value => value != null) ?? null)
  const isMovie = kind === 'movie'
  return {
    id: text('id'),
    media_type: mediaTypeOf(kind),
    title: isMovie ? text('title') : text('name', 'title'),
    original_title: isMovie ? text('original_title') : text('original_name', 'original_title'),
    poster_path: imageUrl('w500', record.poster_path),
    backdrop_path: imageUrl('w1280', record.backdrop_path),
    release_date: isMovie ? text('release_date') : '',
    first_air_date: isMovie ? '' : text('first_air_date'),
    vote_average: oneDecimal(record.vote_average ?? null),
    overview: text('overview'),
  }
}

function oneDecimal(vote: unknown): string {
  if (vote === null) return ''
  if (typeof vote !== 'number') throw new TypeError('A vote is not a number')
  return vote.toFixed(1)
}

const widthsOfPosters = [342, 500, 780]
const widthsOfBackdrops = [780, 1280]

/**
 * The address of the smallest picture that is at least this wide, or else of the original. Addresses that don't contain
 * a width stay as they are.
 */
export const tmdbImageFor = (url: string, neededWidth: number): string =>
  url.replace(/\/t\/p\/w(\d+)\//, (_, given) => {
    const widths = given === '1280' ? widthsOfBackdrops : widthsOfPosters
    const width = widths.find(each => each >= neededWidth)
    return `/t/p/${width ? `w${width}` : 'original'}/`
  })

/** A title featured at the top of the TV home screen. */
export interface TrendingEntry {
  tmdbId: number
  title: string
  mediaType: TmdbItem['media_type']
  backdrop: string
  poster: string
  overview: string
  genre: string
  year: string
  /** "7.3" */
  rating?: string
}

/**
 * Reads a title from the metadata service's lists. Other field names, such as "backdropUrl", are accepted, too.
 * Undefined without an id or title.
 */
export function parseTrendingItem(item: TmdbItem | Record<string, string>): TrendingEntry | undefined {
  const fields: Record<string, string | undefined> = { ...item }
  const text = (...names: string[]) => names.map(name => fields[name]).find(value => value != null) ?? ''
  const tmdbId = /^\s*[-+]?\d+\s*$/.test(text('id')) ? Number(text('id')) : 0
  const title = text('title', 'name')
  if (tmdbId <= 0 || !title) return undefined
  const date = [fields.release_date, fields.first_air_date, fields.year].find(Boolean) ?? ''
  return {
    tmdbId,
    title,
    mediaType: (text('mediaType', 'media_type') || 'movie') === 'movie' ? 'movie' : 'tv',
    backdrop: text('backdrop_path', 'backdropUrl'),
    poster: text('poster_path', 'posterUrl'),
    overview: text('overview'),
    genre: text('genre'),
    year: date.slice(0, 4),
    rating: ratingText(text('vote_average', 'rating')),
  }
}

import type { ClipVariant } from './clips'

/** What a provider offers, before it is put into the form of a list or an account. */
export interface Catalog {
  groups: Record<Kind, Group[]>
  /** Iterables, so that large catalogs need not be held in memory. */
  channels: Iterable<Channel>
  films: Iterable<Film>
  shows: Iterable<Show>
  channel(id: number): Channel | undefined
  film(id: number): Film | undefined
  show(id: number): Show | undefined
}

export type Kind = 'live' | 'movie' | 'series'

export interface Group {
  id: number
  name: string
}

export interface Channel {
  id: number
  name: string
  groupId: number
  /** Pictures are files below the art folder, or empty. */
  logo: string
  /** The channel's id in the programme guide, or empty. */
  guideId: string
  adult?: boolean
  /** Shown behind the logo. */
  picture: string
  /** Goes on in another way a while after somebody has tuned in. */
  changesTo?: ClipVariant
  variant?: ClipVariant
  hasTeletext?: boolean
}

export interface Film {
  id: number
  /** As the provider writes it, with year, quality and language. */
  name: string
  groupId: number
  extension: 'mp4' | 'mkv'
  adult?: boolean
  about: Title
  oddity?: FilmOddity
}

export interface FilmOddity {
  /** What a player needs to begin comes last. */
  hasIndexAtEnd?: boolean
  /** The server sends it whole, whatever part is asked for. */
  hasNoRanges?: boolean
  /** Filmed upright with a phone: the picture lies on its side and says so. */
  isTurned?: boolean
}

export interface Show {
  id: number
  name: string
  groupId: number
  seasons: Episode[][]
  about: Title
}

export interface Episode {
  id: number
  season: number
  number: number
  title: string
  plot: string
  extension: 'mp4' | 'mkv'
}

/** A film or series as everybody knows it, whoever offers it. */
export interface Title {
  title: string
  year: number
  genres: string[]
  rating: number
  minutes: number
  overview: string
  poster: string
  backdrop?: string
}

import type { ClipVariant } from './clips'

/** What a provider offers, whether it is sent as an M3U list or through the Xtream API. */
export interface Catalog {
  groups: Record<Kind, Group[]>
  /** Iterables, so that large catalogs don't have to be held in memory. */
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
  /** Path of a file below the art folder, or empty. */
  logo: string
  /** The channel's id in the programme guide, or empty. */
  guideId: string
  adult?: boolean
  /** The still picture that the stream shows behind the logo: path of a file below the art folder. */
  picture: string
  /** The stream switches to this variant some seconds after a viewer has tuned in. */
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
  /** The index, without which a player can't start, is at the end of the file. */
  hasIndexAtEnd?: boolean
  /** The server ignores ranges and always sends the whole file. */
  hasNoRanges?: boolean
  /** Filmed with a phone in portrait: the picture is stored sideways, with metadata that tells players to rotate it. */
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

/** A film or series itself, independent of its providers. */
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

import type { ComponentType } from 'react'
import type { StreamItem, TitleKind } from '../../core/catalog'
import type { KnownTitle } from '../../core/titles/sameTitle'

export interface TitleDetailsOptions {
  /** Plays the film at once, or the episode that was left unfinished last. */
  goOn?: boolean
  /** Where the opener knows the metadata service's id already. */
  tmdbId?: number
  /** On the TV a series opens at its seasons; so it begins with what is known of it, as a film does. */
  factsFirst?: boolean
}

/** A title of the metadata service, as much as its opener knows of it. */
export interface TmdbTitleInfo {
  kind: TitleKind
  tmdbId: number
  title: string
  /** What the lists are asked for. */
  known: KnownTitle
  posterUrl?: string
  backdropUrl?: string
  /** What the user has of it, as far as that is known. */
  item?: StreamItem
  /** Met on a home, which is what is meant without it, or in an answer of the search with a model. */
  origin?: 'home' | 'ia'
}

export interface TitlePageProps extends TitleDetailsOptions {
  item: StreamItem
  close: () => void
}

export interface TmdbTitlePageProps {
  title: TmdbTitleInfo
  close: () => void
}

export interface TitlePages {
  movie: () => Promise<ComponentType<TitlePageProps>>
  series: () => Promise<ComponentType<TitlePageProps>>
  /** Of a series with `factsFirst`. */
  seriesFacts: () => Promise<ComponentType<TitlePageProps>>
  /** Of a title that the user may not have. */
  tmdbTitle: () => Promise<ComponentType<TmdbTitlePageProps>>
}

const moviePage = async () => (await import('./MovieDetailsScreen')).MovieDetailsScreen
const seriesPage = async () => (await import('./TitleDetailsScreen')).TitleDetailsScreen

const unifiedPage = async () => (await import('./unified/UnifiedDetailsScreen')).UnifiedDetailsScreen

const tvTitlePage = async () => (await import('./tv/TvTitleDetailsScreen')).TvTitleDetailsScreen
const tvSeriesPage = async () => (await import('./tv/TvSeriesDetailsScreen')).TvSeriesDetailsScreen

/** Each page is loaded when it is first opened: `() => import('./MoviePage').then(code => code.MoviePage)`. */
export const titlePages: Record<'phone' | 'tv', TitlePages> = {
  /** Tablets, too. */
  phone: {
    movie: moviePage,
    series: seriesPage,
    seriesFacts: seriesPage,
    tmdbTitle: unifiedPage,
  },
  tv: {
    movie: tvTitlePage,
    series: tvSeriesPage,
    seriesFacts: tvTitlePage,
    tmdbTitle: tvTitlePage,
  },
}

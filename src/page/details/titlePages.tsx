import type { ComponentType } from 'react'
import type { StreamItem, TitleKind } from '../../core/catalog'
import type { KnownTitle } from '../../core/titles/sameTitle'

export interface TitleDetailsOptions {
  /** Immediately plays the film, or resumes the series. */
  goOn?: boolean
  /** The metadata service's id, if already known. */
  tmdbId?: number
  /** On the TV, opens a series at its details, like a film, instead of at its seasons. */
  factsFirst?: boolean
  /**
   * False if a home or genre screen has picked this copy of the title, not the viewer. The TV's page then prefers the
   * copy being watched and the viewer's language, not that of this copy.
   */
  isCopyChosen?: boolean
}

/** What the opener knows about a title from the metadata service. */
export interface TmdbTitleInfo {
  kind: TitleKind
  tmdbId: number
  title: string
  /** The names and year by which the title is looked up in the active list. */
  known: KnownTitle
  posterUrl?: string
  backdropUrl?: string
  /** The user's own copy, if already known. */
  item?: StreamItem
  /** Where the title was found: on a home screen (the default) or in the section `discover`. */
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
  /** For a series with `factsFirst`. */
  seriesFacts: () => Promise<ComponentType<TitlePageProps>>
  /** For a title that the user may not have. */
  tmdbTitle: () => Promise<ComponentType<TmdbTitlePageProps>>
}

const moviePage = async () => (await import('./MovieDetailsScreen')).MovieDetailsScreen
const seriesPage = async () => (await import('./TitleDetailsScreen')).TitleDetailsScreen

const unifiedPage = async () => (await import('./unified/UnifiedDetailsScreen')).UnifiedDetailsScreen

const tvTitlePage = async () => (await import('./tv/TvTitleDetailsScreen')).TvTitleDetailsScreen
const tvSeriesPage = async () => (await import('./tv/TvSeriesDetailsScreen')).TvSeriesDetailsScreen

/** The code of each page is loaded when it is first opened. */
export const titlePages: Record<'phone' | 'tv', TitlePages> = {
  /** Also for tablets. */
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

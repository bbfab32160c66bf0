import type { ContentKind } from '../../../core/catalog'
import type { UserPreferences } from '../../../core/userPreferences'

/** Texts and labels that differ between the TV screens for channels, films and series. */
export interface TvLibraryTraits {
  /** Prefix of the focus labels of single elements. */
  label: string
  /** Prefix of the focus labels of rows, cells and versions. */
  poolLabel: string
  favoriteGroups: string
  lastGroup: keyof UserPreferences & `lastTv${string}`
  /** Title of the search dialog. */
  search: string
  /** Text for the number of search results. */
  found: (count: number) => string
  /** The word for one group, in the key hints. */
  group: string
  groups: string
  empty: { recents: string; favorites: string; group: string }
  /** Shown if the provider has no items of this kind. */
  none: { title: string; text: string }
  failed: string
}

const counted = (one: string, many: string) => (count: number) => `${count} ${count === 1 ? one : many}`

export const tvLibraryTraits: Record<ContentKind, TvLibraryTraits> = {
  live: {
    label: 'tv_live',
    poolLabel: 'tv_live',
    favoriteGroups: 'Mis grupos',
    lastGroup: 'lastTvLiveGroup',
    search: 'Buscar canal',
    found: counted('canal', 'canales'),
    group: 'grupo',
    groups: 'Grupos',
    empty: {
      recents: 'Aún no has visto ningún canal',
      favorites: 'No tienes canales favoritos',
      group: 'Sin canales en este grupo',
    },
    none: {
      title: 'No hay canales disponibles',
      text: 'Añade una lista M3U o Xtream para empezar a ver TV en directo.',
    },
    failed: 'No se pudieron cargar los canales',
  },
  movies: {
    label: 'tv_movies',
    poolLabel: 'tv_mv',
    favoriteGroups: 'Mis géneros',
    lastGroup: 'lastTvMoviesGroup',
    search: 'Buscar película',
    found: counted('película', 'películas'),
    group: 'género',
    groups: 'Géneros',
    empty: {
      recents: 'Aún no has visto ninguna película',
      favorites: 'No tienes películas favoritas',
      group: 'Sin películas en este género',
    },
    none: {
      title: 'No hay películas disponibles',
      text: 'Añade una lista con contenido VOD para ver películas.',
    },
    failed: 'No se pudieron cargar las películas',
  },
  series: {
    label: 'tv_series',
    poolLabel: 'tv_sr',
    favoriteGroups: 'Mis géneros',
    lastGroup: 'lastTvSeriesGroup',
    search: 'Buscar serie',
    found: counted('serie', 'series'),
    group: 'género',
    groups: 'Géneros',
    empty: {
      recents: 'Aún no has empezado ninguna serie',
      favorites: 'No tienes series favoritas',
      group: 'Sin series en este género',
    },
    none: {
      title: 'No hay series disponibles',
      text: 'Añade una lista con contenido de series para empezar a verlas.',
    },
    failed: 'No se pudieron cargar las series',
  },
}

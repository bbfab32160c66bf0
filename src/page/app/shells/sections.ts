import type { ComponentType } from 'react'
import type { IconName } from '../../ui/icons/icons'
import { bilingual } from '../../window/language'
import type { SectionId } from '../../window/SectionScope'

export interface Section {
  id: SectionId
  name(): string
  icon: IconName
  /** Loads the screen's code. */
  screen(): Promise<ComponentType>
  /** On phones, and on tablets in portrait, the search is shown above this section. */
  hasSearchAbove?: true
}

/** Sections on phones and tablets. Their names are always in Spanish, whatever the player's language. */
export const mainSections: readonly Section[] = [
  {
    id: 'home',
    icon: 'home',
    name: () => 'INICIO',
    screen: async () => (await import('../../discovery/phone/PhoneHome')).PhoneHome,
    hasSearchAbove: true,
  },
  {
    id: 'live',
    icon: 'live',
    name: () => 'TV',
    screen: async () => (await import('../../live/LiveTvScreen')).LiveTvScreen,
    hasSearchAbove: true,
  },
  {
    id: 'movies',
    icon: 'movieOutline',
    name: () => 'Pelis',
    screen: async () => (await import('../../library/phone/MoviesLibraryScreen')).MoviesLibraryScreen,
    hasSearchAbove: true,
  },
  {
    id: 'series',
    icon: 'seriesSection',
    name: () => 'Series',
    screen: async () => (await import('../../library/phone/SeriesLibraryScreen')).SeriesLibraryScreen,
    hasSearchAbove: true,
  },
  {
    id: 'discover',
    icon: 'explore',
    name: () => 'DESCUBRIR',
    screen: async () => (await import('../../search/explore/AiExploreScreen')).AiExploreScreen,
  },
  {
    id: 'settings',
    icon: 'settings',
    name: () => 'Ajustes',
    screen: async () => (await import('../../settings/SettingsScreen')).SettingsScreen,
  },
]

/** Sections in the TV layout. */
export const tvSections: readonly Section[] = [
  {
    id: 'home',
    icon: 'home',
    name: () => bilingual('Inicio', 'Home'),
    screen: async () => (await import('../../discovery/tv/TvHomeScreen')).TvHomeScreen,
  },
  {
    id: 'live',
    icon: 'live',
    name: () => bilingual('En vivo', 'Live TV'),
    screen: async () => (await import('../../live/TvLiveScreen')).TvLiveScreen,
  },
  {
    id: 'movies',
    icon: 'movie',
    name: () => bilingual('Cine', 'Movies'),
    screen: async () => (await import('../../library/tv/movies/TvMoviesScreen')).TvMoviesScreen,
  },
  {
    id: 'series',
    icon: 'series',
    name: () => 'Series',
    screen: async () => (await import('../../library/tv/series/TvSeriesBrowserScreen')).TvSeriesBrowserScreen,
  },
  {
    id: 'search',
    icon: 'search',
    name: () => bilingual('Buscar', 'Search'),
    screen: async () => (await import('../../search/tv/TvSearchScreen')).TvSearchScreen,
  },
  {
    id: 'discover',
    icon: 'discover',
    name: () => bilingual('Descubrir', 'Discover'),
    screen: async () => (await import('../../discovery/genres/TvGenreBrowserScreen')).TvGenreBrowserScreen,
  },
  {
    id: 'settings',
    icon: 'settings',
    name: () => bilingual('Ajustes', 'Settings'),
    screen: async () => (await import('../../settings/SettingsScreen')).SettingsScreen,
  },
]

/** The user's current section, passed from one shell to the other. */
export interface ShellPlace {
  section?: SectionId
}

/** Index of a section. For "search" on phones and tablets, that of "discover", which contains the search there. */
export function indexOfSection(sections: readonly Section[], id: SectionId): number {
  const index = sections.findIndex(section => section.id === id)
  return index >= 0 ? index : sections.findIndex(section => section.id === 'discover')
}
